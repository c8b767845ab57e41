namespace Vantrel.Core.GameMode.Campaign;

/// <summary>
/// Base class of undoable changes to the campaign or its initial forces. Commands refer to the
/// objects themselves, so the history is cleared when another campaign is loaded.
/// </summary>
public abstract class HistoricalCampaignBaseCommand : BaseGameModeCommand<HistoricalGameMode>
{
    /// <summary>Whether the command changes the campaign document. False if it changes only the initial forces.</summary>
    public virtual bool AffectsCampaignDocument() => true;

    public override void Dispose() { }

    public override string GetName() => GetType().Name;
}

/// <summary>
/// Base class of changes to values in place. Create the command, change the values, call
/// <see cref="CaptureResult"/>, and execute it if <see cref="HasChanged"/>. A whole drag is one command.
/// </summary>
public abstract class CampaignFieldEditCommand : HistoricalCampaignBaseCommand
{
    /// <summary>Stores the new values. Called when the change is complete.</summary>
    public abstract void CaptureResult();

    /// <summary>True if the values differ from those at the command's creation.</summary>
    public abstract bool HasChanged();

    /// <summary>Does nothing at the first execution, since the values were changed before the command was executed.</summary>
    public sealed override void OnExecute(HistoricalGameMode gameMode, bool isReDo)
    {
        if (isReDo)
            Redo();
    }

    protected abstract void Redo();
}
