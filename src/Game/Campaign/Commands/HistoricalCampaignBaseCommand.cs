namespace Vantrel.Core.GameMode.Campaign;

/// <summary>
/// A change to the campaign or to the forces that begin it. Commands keep the very objects that they change, so the history ends
/// when another campaign is loaded.
/// </summary>
public abstract class HistoricalCampaignBaseCommand : BaseGameModeCommand<HistoricalGameMode>
{
    /// <summary>False if only the first forces change.</summary>
    public virtual bool AffectsCampaignDocument() => true;

    public override void Dispose() { }

    public override string GetName() => GetType().Name;
}

/// <summary>
/// Changes of values in place. Make the command, change the values, let it capture the result, and execute it if that differs:
/// so a whole drag is one step.
/// </summary>
public abstract class CampaignFieldEditCommand : HistoricalCampaignBaseCommand
{
    /// <summary>The change is complete.</summary>
    public abstract void CaptureResult();

    /// <summary>Whether anything differs between the making of the command and <see cref="CaptureResult"/>.</summary>
    public abstract bool HasChanged();

    /// <summary>The first time, the new value is in place already.</summary>
    public sealed override void OnExecute(HistoricalGameMode gameMode, bool isReDo)
    {
        if (isReDo)
            Redo();
    }

    protected abstract void Redo();
}
