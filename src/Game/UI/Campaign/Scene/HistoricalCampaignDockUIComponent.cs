/*
 * Makes the three docks around the map resizable and foldable, and switches the bottom dock
 * between the initial forces and the timeline. OnActivate creates the resizers, which AddListeners
 * then attaches and detaches, so activation has to come first. Tab clicks and view mode changes
 * both end in ShowTab, which is the one place that sets the tabs' state.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Docks around the map: their sizes, and the tabs of the bottom dock.</summary>
public sealed class HistoricalCampaignDockUIComponent : HistoricalGameModeUIComponent
{
    private UIPanelResizer _hierarchyResizer = null!, _inspectorResizer = null!, _bottomResizer = null!;

    public override void OnActivate()
    {
        Control bounds = RootUI.UIDocument.Root;
        // The hierarchy uses the drag delta as it is, while the inspector and the bottom dock
        // invert it, so movement along the axis changes their size the opposite way.
        _hierarchyResizer = new UIPanelResizer(view.CampaignHierarchyDragHandle, view.CampaignHierarchyPanel, bounds, UIResizeAxis.Horizontal, 180, 0.4, invertDelta: false);
        _hierarchyResizer.BindFoldButton(view.CampaignHierarchyFoldButton);
        _inspectorResizer = new UIPanelResizer(view.CampaignInspectorDragHandle, view.CampaignInspectorPanel, bounds, UIResizeAxis.Horizontal, 320, 0.42, invertDelta: true);
        _inspectorResizer.BindFoldButton(view.CampaignInspectorFoldButton);
        _bottomResizer = new UIPanelResizer(view.CampaignBottomDockDragHandle, view.CampaignBottomDock, bounds, UIResizeAxis.Vertical, 210, 0.55, invertDelta: true);
        _bottomResizer.BindFoldButton(view.CampaignBottomDockFoldButton);
        view.CampaignInitialForcesTabButton.Click += (_, _) => ShowTab(isTimeline: false);
        view.CampaignTimelineTabButton.Click += (_, _) => ShowTab(isTimeline: true);
        // Brings panels and tab buttons into agreement before the first click.
        ShowTab(isTimeline: false);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_hierarchyResizer.Attach, _hierarchyResizer.Detach);
        Listen(_inspectorResizer.Attach, _inspectorResizer.Detach);
        Listen(_bottomResizer.Attach, _bottomResizer.Detach);
        Listen(Context.ViewModeChanged, ApplyViewMode);
    }

    public override void BindL10n()
    {
        view.CampaignInitialForcesTabButton.Content = LocalizationManager.Get("CampaignInitialForces");
        view.CampaignTimelineTabButton.Content = LocalizationManager.Get("CampaignStage");
    }

    private void ApplyViewMode()
    {
        // Entering the advanced view leaves the current tab and fold state alone; only the other
        // view forces the initial forces into sight.
        if (Context.IsAdvancedView)
            return;

        // ToggleCollapsed flips the state, so without this check a dock that is already open would
        // be folded.
        if (_bottomResizer.IsCollapsed)
            _bottomResizer.ToggleCollapsed();
        ShowTab(isTimeline: false);
    }

    private void ShowTab(bool isTimeline)
    {
        // One flag drives both panels and both buttons, so exactly one panel is set visible and
        // its button is the one marked.
        SetVisible(view.CampaignTeamSetupRoot, !isTimeline);
        SetVisible(view.CampaignTimelinePanel, isTimeline);
        view.CampaignInitialForcesTabButton.Classes.Set(SelectedClass, !isTimeline);
        view.CampaignTimelineTabButton.Classes.Set(SelectedClass, isTimeline);
    }
}
