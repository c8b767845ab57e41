namespace Vantrel.Engine;

/// <summary>Fills a block with sound: left and right in turn, -1 to 1. Called on the output's own thread.</summary>
public delegate void AudioFill(Span<float> samples);

/// <summary>Where mixed sound goes: a sound card, nowhere, or into memory.</summary>
public interface IAudioOutput : IDisposable
{
    int SampleRate { get; }

    /// <summary>Starts asking for sound. A device that fails or vanishes is the output's own business; time still passes.</summary>
    void Start(AudioFill fill);
}
