namespace Vantrel.Engine;

/// <summary>Keeps what would be heard, as far as the scene's time goes. Tests and measurements listen to it.</summary>
public sealed class SoundRecorder : IAudioOutput
{
    private readonly List<float> _samples = [];
    private readonly float[] _block = new float[Mixer.BlockSamples];
    private BlockClock _clock;
    private IAudioSource? _source;

    /// <summary>Left and right in turn, <see cref="Mixer.Rate"/> of each a second.</summary>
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

    /// <summary>Forgets what has been heard so far.</summary>
    public void Clear() => _samples.Clear();

    public void Dispose() => _source = null;
}
