using Vantrel.Core.GameMode.Campaign;

namespace Vantrel.Core;

/// <summary>Adds the rows for one kind of thing to the inspector.</summary>
public abstract class HistoricalCampaignInspectorModule : HistoricalGameModeUIComponent
{
    protected HistoricalCampaignInspectorFramework Framework => Entity.Get<HistoricalCampaignInspectorUIComponent>()!.Framework;
    protected InspectorBuilder Inspector => Framework.Builder;

    /// <summary>Changes values in one step of the history.</summary>
    protected void Edit(CampaignFieldEditCommand command, Action change)
    {
        change();
        Context.Commit(command);
    }
}
