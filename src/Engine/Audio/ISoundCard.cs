namespace Vantrel.Engine;

/// <summary>Sound device of the system. It may be missing, vanish and come back.</summary>
internal interface ISoundCard : IDisposable
{
    /// <summary>Opens the current default device.</summary>
    /// <returns>What went wrong, or null if the device is open.</returns>
    string? Open();

    /// <summary>Samples of each channel that are still queued; less than 0 if the device is gone.</summary>
    int Waiting { get; }

    /// <returns>False if the block was not accepted.</returns>
    bool Play(ReadOnlySpan<float> block);

    void Close();

    /// <summary>Prepares the system's audio for another attempt to open a device. Must be called on the game's main thread.</summary>
    void Renew();
}
