using System.Diagnostics;

namespace Vantrel.Engine;

/// <summary>
/// Mixes all voices in blocks of 10 ms, on the output's thread. It knows nothing of events and positions: the scene gives it
/// voices, and sets the parameters of each about every 30 ms.
/// </summary>
public sealed class Mixer : IAudioSource
{
    /// <summary>Samples per second and channel.</summary>
    public const int Rate = 48000;

    /// <summary>Samples of a block, for one channel and for both.</summary>
    public const int BlockLength = Rate / 100, BlockSamples = BlockLength * 2;
    public const double BlockSeconds = (double)BlockLength / Rate;

    /// <summary>Factor that converts 16-bit samples to the range from -1 to 1.</summary>
    private const float Scale = 1f / 32768;

    /// <summary>Number of blocks over which load and loudness are averaged.</summary>
    private const float Smoothing = 50;

    private readonly MixBlock _block = new();
    private readonly Reverb _reverb = new();
    private readonly Limiter _limiter = new();

    /// <summary>Voices of the current block. Used only by the output's thread.</summary>
    private readonly List<Voice> _playing = [];
    private float _load, _power;
    private volatile bool _isPaused;

    /// <summary>Whether voices played at the end of the last block. Pausing and resuming fade over one block, or they would click.</summary>
    private bool _wasHeard = true;

    /// <summary>
    /// Lock for the voices. Held only briefly: by the scene while it sets their parameters, by the mixer while it copies them.
    /// </summary>
    internal Lock Gate { get; } = new();

    /// <summary>All voices. Changed only under the lock.</summary>
    internal List<Voice> Voices { get; } = [];

    /// <summary>Fraction of one CPU core that mixing the last blocks took, 0 to 1.</summary>
    public float Load => _load;

    /// <summary>Loudness (RMS) of the last mixed blocks, 0 to 1.</summary>
    public float Loudness => MathF.Sqrt(_power);

    /// <summary>Whether voices are paused, and the output is silent.</summary>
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
