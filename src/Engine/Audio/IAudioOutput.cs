namespace Vantrel.Engine;

/// <summary>What outputs ask for sound, block by block, on whichever thread suits them. Blocks last ten milliseconds.</summary>
public interface IAudioSource
{
    /// <summary>Fills the next block: left and right in turn, -1 to 1, <see cref="Mixer.BlockSamples"/> in all.</summary>
    void Fill(Span<float> block);

    /// <summary>Lets a block pass that nobody hears. All sounds go on, at next to no cost.</summary>
    void Skip();
}

/// <summary>Where mixed sound goes: a sound card, nowhere, or into memory.</summary>
public interface IAudioOutput : IDisposable
{
    /// <summary>Why nothing is heard, in the system's words; null if all is well. Any thread.</summary>
    string? Problem => null;

    /// <summary>Starts asking for sound. A device that fails or vanishes is the output's own business; time still passes.</summary>
    void Start(IAudioSource source);

    /// <summary>So much real time has passed in the scene. Outputs with a clock of their own take no notice.</summary>
    void Advance(double seconds);
}
