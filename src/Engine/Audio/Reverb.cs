namespace Vantrel.Engine;

/// <summary>What hills, woods and walls give back of a sound: eight echoes that feed each other and lose their highs on the way.</summary>
internal sealed class Reverb
{
    /// <summary>Without common divisors, or the echoes would ring like a bell.</summary>
    private static readonly int[] Lengths = [1447, 1789, 2141, 2557, 2927, 3391, 3877, 4421];

    /// <summary>After this time a sound has sunk by 60 dB.</summary>
    private const float Seconds = 1.3f;

    /// <summary>So much of the highs remains at each turn.</summary>
    private const float Brightness = 0.35f;
    private const float Loudness = 0.35f;

    private readonly float[][] _lines = [.. Lengths.Select(static length => new float[length])];
    private readonly float[] _decay = [.. Lengths.Select(static length => MathF.Pow(0.001f, length / (Seconds * Mixer.Rate)))];
    private readonly int[] _places = new int[Lengths.Length];
    private readonly float[] _lowPass = new float[Lengths.Length];

    /// <summary>Blocks until everything has died away.</summary>
    private int _blocksToRing;

    public void Apply(MixBlock block)
    {
        if (MixMath.Peak(block.ReverbSend) > 0)
            _blocksToRing = (int)(2 * Seconds / Mixer.BlockSeconds);
        if (_blocksToRing == 0)
            return;

        _blocksToRing--;
        for (int i = 0; i < Mixer.BlockLength; i++)
            (block.Left[i], block.Right[i]) = Ring(block.ReverbSend[i], block.Left[i], block.Right[i]);
    }

    private (float Left, float Right) Ring(float sound, float left, float right)
    {
        float sum = 0;
        for (int i = 0; i < _lowPass.Length; i++)
        {
            _lowPass[i] += (_lines[i][_places[i]] - _lowPass[i]) * Brightness;
            sum += _lowPass[i];
        }

        // Every echo goes on into all others, and nothing is added on the way.
        float fraction = sum * 2 / _lowPass.Length;
        for (int i = 0; i < _lowPass.Length; i++)
        {
            int place = _places[i];
            _lines[i][place] = sound + (_lowPass[i] - fraction) * _decay[i];
            _places[i] = place + 1 == _lines[i].Length ? 0 : place + 1;
        }

        return (left + Loudness * (_lowPass[0] - _lowPass[2] + _lowPass[4] - _lowPass[6]), right + Loudness * (_lowPass[1] - _lowPass[3] + _lowPass[5] - _lowPass[7]));
    }
}
