namespace Vantrel.Engine;

/// <summary>
/// Reverb of hills, woods and walls: a feedback delay network of eight lines with a Householder matrix, and a low-pass filter in
/// each.
/// </summary>
internal sealed class Reverb
{
    /// <summary>Lengths of the delay lines in samples. Coprime, or the echoes would ring like a bell.</summary>
    private static readonly int[] Lengths = [1447, 1789, 2141, 2557, 2927, 3391, 3877, 4421];

    /// <summary>Seconds until a sound has fallen by 60 dB (RT60).</summary>
    private const float Seconds = 1.3f;

    /// <summary>Coefficient of the low-pass filters.</summary>
    private const float Brightness = 0.35f;
    private const float Loudness = 0.35f;

    private readonly float[][] _lines = [.. Lengths.Select(static length => new float[length])];
    private readonly float[] _decay = [.. Lengths.Select(static length => MathF.Pow(0.001f, length / (Seconds * Mixer.Rate)))];
    private readonly int[] _places = new int[Lengths.Length];
    private readonly float[] _lowPass = new float[Lengths.Length];

    /// <summary>Blocks until the reverb has died away.</summary>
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

        // Householder matrix: every line feeds all others, without adding energy.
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
