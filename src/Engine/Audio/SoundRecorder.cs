namespace Vantrel.Engine;

/// <summary>Records the mixed sound frame by frame, for tests and measurements.</summary>
public sealed class SoundRecorder : IAudioOutput
{
    private readonly List<float> _samples = [];
    private readonly float[] _block = new float[Mixer.BlockSamples];
    private BlockClock _clock;
    private IAudioSource? _source;

    /// <summary>Interleaved stereo samples, at <see cref="Mixer.Rate"/> per channel.</summary>
    public IReadOnlyList<float> Samples => _samples;

    public void Start(IAudioSource source) => _source = source;

    public void Advance(double seconds)
    {
        for (int blocks = _clock.Advance(seconds); blocks > 0 && _source is not null; blocks--)
        {
            _source.Fill(_block);
            _samples.AddRange(_block);
        }
    }

    /// <summary>Removes all samples recorded so far.</summary>
    public void Clear() => _samples.Clear();

    public void Dispose() => _source = null;
}
