/*
 * Fills the inspector for the current selection by handing the object to the component for its
 * kind. OnActivate must come first, since it creates the builder and the Framework that the other
 * inspector modules reach through this component. Changes of the selection or document rebuild the
 * rows through Refresh, while a repaint with a scene object selected only syncs its transform
 * rows. SetVisible switches between the rows and the empty notice.
 */
namespace Vantrel.Core;

/// <summary>Inspector of the selected stage, group or scene object.</summary>
public sealed class HistoricalCampaignInspectorUIComponent : HistoricalGameModeUIComponent
{
    private InspectorBuilder _inspector = null!;
    /// <summary>
    /// Selected object at the last selection event, kept only to decide whether to scroll.
    /// </summary>
    private object? _chosen;

    public HistoricalCampaignInspectorFramework Framework { get; private set; } = null!;

    public override void OnActivate()
    {
        _inspector = new InspectorBuilder(UDocUIUtil.SharedTemplate, view.CampaignInspectorContent);
        Framework = new HistoricalCampaignInspectorFramework(_inspector, ctrl.ContextMenu, Context);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(Context.SelectionChanged, OnSelectionChanged);
        Listen(Context.DocumentChanged, Refresh);
        Listen(Context.DocumentRepainted, RefreshValues);
    }

    public override void OnDeactivate()
    {
        _inspector.Dispose();
        base.OnDeactivate();
    }

    public override void BindL10n()
    {
        view.CampaignInspectorEmptyLabel.Text = LocalizationManager.Get("MW_NoObjectSelected");
        // Labels are translated while rows are built, so showing them in another language takes a
        // rebuild.
        Refresh();
    }

    public void Refresh()
    {
        _inspector.Begin();
        // The order matters if several selections are set at once: a group wins over a scene
        // object, and that over a stage. OnSelectionChanged uses the same order.
        if (Context.SelectedForceGroup is { } group)
        {
            Entity.Get<HistoricalCampaignReinforcementInspectorUIComponent>()!.Build(group);
            SetVisible(true, group.data.displayName, LocalizationManager.Get("CampaignReinforcement"));
        }
        else if (Context.SelectedSceneObject is { } sceneObject)
        {
            Entity.Get<HistoricalCampaignSceneInspectorUIComponent>()!.BuildSceneObject(sceneObject);
            SetVisible(true, sceneObject.data.displayName, HistoricalCampaignDisplayNameUtility.GetSceneObjectName(sceneObject.objectType));
        }
        else if (Context.SelectedStage is { } stage)
        {
            Entity.Get<HistoricalCampaignStageInspectorUIComponent>()!.Build(stage);
            SetVisible(true, stage.data.displayName, LocalizationManager.Get("CampaignStage"));
        }
        else
        {
            SetVisible(false, "", "");
        }

        _inspector.End();
    }

    /// <summary>Scrolls to the top if another object was selected.</summary>
    private void OnSelectionChanged()
    {
        Refresh();
        object? chosen = (object?)Context.SelectedForceGroup ?? (object?)Context.SelectedSceneObject ?? Context.SelectedStage;
        // Compares references, so selecting the same object again keeps the scroll position.
        // Document changes call Refresh directly and keep it too.
        if (chosen != _chosen)
            view.CampaignInspectorScrollView.Offset = default;
        _chosen = chosen;
    }

    private void RefreshValues()
    {
        // Without a scene object there are no transform rows to sync, so everything is rebuilt.
        if (Context.SelectedSceneObject is null)
            Refresh();
        else
            Entity.Get<HistoricalCampaignSceneInspectorUIComponent>()!.SyncTransformRows();
    }

    private void SetVisible(bool visible, string title, string type)
    {
        (view.CampaignInspectorTitleLabel.Text, view.CampaignInspectorTypeLabel.Text) = (title, type);
        // These calls take a control and use another overload, so this is no recursion.
        SetVisible(view.CampaignInspectorHeader, visible);
        SetVisible(view.CampaignInspectorScrollView, visible);
        SetVisible(view.CampaignInspectorEmpty, !visible);
    }
}
