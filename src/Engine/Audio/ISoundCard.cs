namespace Vantrel.Engine;

/// <summary>The way to the loudspeakers. It may be missing, vanish and come back.</summary>
internal interface ISoundCard : IDisposable
{
    /// <summary>Opens whatever the player listens with now.</summary>
    /// <returns>What is in the way, or null if it is open.</returns>
    string? Open();

    /// <summary>Samples for each ear that still wait to be played; less than 0 if the device is gone.</summary>
    int Waiting { get; }

    /// <returns>False if the device is gone.</returns>
    bool Play(ReadOnlySpan<float> block);

    void Close();

    /// <summary>Between two tries to open it, on the thread that runs the game: looks for the system's sound anew.</summary>
    void Renew();
}
