namespace Vantrel.Core;

/// <summary>
/// The right to write the player's files. Of two games that run at once the first one has it; the second plays with what it
/// has read and keeps nothing, since each would overwrite what the other has earned.
/// </summary>
public sealed class SaveFolder : SceneService
{
    private const float NoticeMs = 8000;

    /// <summary>Saves come often, and a full disk stays full.</summary>
    private const double SecondsBetweenNotices = 300;

    private FileLock? _lock;
    private double _nextNotice;

    public bool IsOurs => _lock is not null && HeldFile is null;

    /// <summary>A file that another program did not let us read at this start. It is as good as ever, so nothing may replace it.</summary>
    public string? HeldFile { get; set; }

    /// <summary>A file could not be read at this start, nor could its spare copy: the player begins anew, and should know why.</summary>
    public bool HasLostFiles { get; set; }

    /// <summary>The player has to know while there is still time to make room.</summary>
    public void TellOfFailure()
    {
        if (Host.RealNow < _nextNotice || !UDocUIManager.IsValid)
            return;

        _nextNotice = Host.RealNow + SecondsBetweenNotices;
        GameDialog.ShowToast(LocalizationManager.Get("SaveFailed"), NoticeMs);
    }

    public override void Dispose() => _lock?.Dispose();

    protected override void OnStart()
    {
        _lock = FileLock.TryTake(Path.Combine(GamePaths.Saves, "saves.lock"), patiently: true);
        if (!IsOurs)
            EngineLog.Warning($"Another running game uses {GamePaths.Saves}. This one saves nothing.");
    }
}
