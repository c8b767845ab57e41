using Vantrel.Core.GameMode.Campaign;

namespace Vantrel.Core;

/// <summary>Base of the components that add rows for one kind of object to the inspector.</summary>
public abstract class HistoricalCampaignInspectorModule : HistoricalGameModeUIComponent
{
    protected HistoricalCampaignInspectorFramework Framework => Entity.Get<HistoricalCampaignInspectorUIComponent>()!.Framework;
    protected InspectorBuilder Inspector => Framework.Builder;

    /// <summary>Changes values as a single undo step.</summary>
    protected void Edit(CampaignFieldEditCommand command, Action change)
    {
        change();
        Context.Commit(command);
    }
}
