namespace Vantrel.Engine;

/// <summary>Output without sound. Time still passes, so that sounds end when they should. For scenes with stepped time, as in tests.</summary>
public sealed class NullOutput : IAudioOutput
{
    private BlockClock _clock;
    private IAudioSource? _source;

    public void Start(IAudioSource source) => _source = source;

    public void Advance(double seconds)
    {
        for (int blocks = _clock.Advance(seconds); blocks > 0; blocks--)
            _source?.Skip();
    }

    public void Dispose() => _source = null;
}
