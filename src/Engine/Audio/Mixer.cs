using System.Diagnostics;

namespace Vantrel.Engine;

/// <summary>
/// Adds all voices up, ten milliseconds at a time, on whichever thread the output has. It knows nothing of events and places:
/// the scene hands it voices, and says once a frame how each should sound.
/// </summary>
public sealed class Mixer : IAudioSource
{
    /// <summary>Samples a second, for each ear.</summary>
    public const int Rate = 48000;

    /// <summary>Samples of a block, for each ear and for both.</summary>
    public const int BlockLength = Rate / 100, BlockSamples = BlockLength * 2;
    public const double BlockSeconds = (double)BlockLength / Rate;

    /// <summary>Recordings have 16 bits.</summary>
    private const float Scale = 1f / 32768;

    /// <summary>Over so many blocks the figures are averaged.</summary>
    private const float Smoothing = 50;

    private readonly MixBlock _block = new();
    private readonly Reverb _reverb = new();
    private readonly Limiter _limiter = new();

    /// <summary>Those of the present block. Only the output's thread looks at it.</summary>
    private readonly List<Voice> _playing = [];
    private float _load, _power;
    private volatile bool _isPaused;

    /// <summary>Whether the block before was heard. Sounds do not stop and go on within one sample, or one hears a click.</summary>
    private bool _wasHeard = true;

    /// <summary>Held for moments only: by the scene while it says how the voices should sound, by the mixer while it listens.</summary>
    internal Lock Gate { get; } = new();

    /// <summary>All voices there are. Changed under the lock.</summary>
    internal List<Voice> Voices { get; } = [];

    /// <summary>The share of one processor core that mixing takes, 0 to 1.</summary>
    public float Load => _load;

    /// <summary>How loud it has been of late: the root of the mean square, 0 to 1.</summary>
    public float Loudness => MathF.Sqrt(_power);

    /// <summary>Voices wait, and nothing is heard.</summary>
    public bool IsPaused
    {
        get => _isPaused;
        set => _isPaused = value;
    }

    public void Fill(Span<float> block)
    {
        bool isHeard = !_isPaused;
        if (!isHeard && !_wasHeard)
        {
            block.Clear();
            return;
        }

        long start = Stopwatch.GetTimestamp();
        Listen();
        _block.Clear();
        foreach (Voice voice in _playing)
            voice.Play(_block);
        _reverb.Apply(_block);

        Span<float> left = _block.Left, right = _block.Right;
        for (int i = 0; i < left.Length; i++)
        {
            left[i] *= Scale;
            right[i] *= Scale;
        }

        _limiter.Apply(left, right);
        if (isHeard != _wasHeard)
        {
            for (int i = 0; i < left.Length; i++)
            {
                float level = (float)(isHeard ? i : left.Length - i) / left.Length;
                left[i] *= level;
                right[i] *= level;
            }

            _wasHeard = isHeard;
        }

        for (int i = 0; i < left.Length; i++)
            (block[2 * i], block[2 * i + 1]) = (left[i], right[i]);

        _power += ((MixMath.SumOfSquares(left) + MixMath.SumOfSquares(right)) / BlockSamples - _power) / Smoothing;
        _load += ((float)(Stopwatch.GetElapsedTime(start).TotalSeconds / BlockSeconds) - _load) / Smoothing;
    }

    public void Skip()
    {
        if (_isPaused)
            return;

        Listen();
        foreach (Voice voice in _playing)
            voice.Play(null);
    }

    private void Listen()
    {
        _playing.Clear();
        lock (Gate)
        {
            foreach (Voice voice in Voices)
            {
                if (voice.HasEnded)
                    continue;

                voice.Next = voice.Target;
                _playing.Add(voice);
            }
        }
    }
}
