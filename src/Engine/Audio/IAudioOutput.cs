namespace Vantrel.Engine;

/// <summary>Source of samples for an output, which asks block by block, on any thread. A block lasts 10 ms.</summary>
public interface IAudioSource
{
    /// <summary>Fills the next block with interleaved stereo samples from -1 to 1, <see cref="Mixer.BlockSamples"/> in all.</summary>
    void Fill(Span<float> block);

    /// <summary>Advances the sounds by a block without mixing it, at next to no cost.</summary>
    void Skip();
}

/// <summary>Output of the mixed sound: a sound card, none, or memory.</summary>
public interface IAudioOutput : IDisposable
{
    /// <summary>Why the sound device cannot be used; null if no fault is known. Can be read on any thread.</summary>
    string? Problem => null;

    /// <summary>Starts to ask for samples. The output itself handles a device that fails or vanishes; time still passes.</summary>
    void Start(IAudioSource source);

    /// <summary>
    /// Called once a frame with the seconds since the last one, whatever the speed of the game. Outputs with a clock of their own ignore the time.
    /// </summary>
    void Advance(double seconds);
}
