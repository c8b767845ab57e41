/*
 * Marks the selection by giving its renderers to a single outline component, whose scene object
 * lives from activation to deactivation. RefreshOutline starts from an empty target list each time
 * and tries the focused item, the picked sub-object, the selected parts and finally the parts in
 * the picked slot. The visibility setting only switches the component on or off, so the targets
 * stay current even while the outline is hidden.
 */
using Vantrel.Core.Data;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Outlines the selection: parts with their children, or an item of a part.</summary>
public sealed class VehicleWorkshopOutlineUIComponent : VehicleWorkshopUIComponent
{
    private const int MaxOutlineTargets = 200;

    private static readonly Color OutlineColor = new(1, 60 / 255f, 0);

    private SceneObject? _outlinerGo;
    private Outline _outlinerCom = null!;

    public override void OnActivate()
    {
        _outlinerGo = Scene.Create("Outliner");
        _outlinerCom = OutlineHelper.CreateOutlineWithDefaultParams(_outlinerGo, null, OutlineColor);

        // X-ray view hides the parts, but the selected ones keep their outline.
        _outlinerCom.Layers = LayerMask.All;
        RefreshOutline();
        RefreshOutlineVisibility();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(gameMode.OnPickedChanged, RefreshOutline);

        // Refresh the outline even if no part was added or removed, as running gear rebuilds its wheels.
        Listen(gameMode.OnBindingChanged, _ => RefreshOutline());
        Listen(gameMode.focusedItem, (_, _) => RefreshOutline());
        Listen(gameMode.OnSavedOptions, RefreshOutlineVisibility);
    }

    public override void OnDeactivate()
    {
        // The scene object may already be gone by now, so it is destroyed only if it still exists.
        if (_outlinerGo.Exists())
            SceneNodeManager.ObjectDestroy(_outlinerGo);
        base.OnDeactivate();
    }

    private void RefreshOutline()
    {
        OutlineHelper.ClearTargets(_outlinerCom);
        // The focused item takes precedence over the picked sub-object. If the result is null or
        // no longer exists, the parts are outlined instead.
        if ((gameMode.focusedItem.Get() ?? VehicleDIYSubObjects.GetTarget(gameMode, gameMode.CurPickedSubObject.Get())) is { } item && item.Exists())
        {
            OutlineHelper.AddTargets(_outlinerCom, item.Collect<MeshRenderer>(inactive: true), 0, MaxOutlineTargets);
            return;
        }

        IEnumerable<DIYUserDefined.Rule> parts = gameMode.SelectedRules;
        // The picked slot counts only while no part is selected. It stands for the rules attached
        // to that slot of its parent.
        if (gameMode.SelectedRules.Count == 0 && gameMode.CurPickedSlot.Get() is { } slot)
            parts = gameMode.GetRules().Where(rule => rule.parentRuleGuid == slot.Rule.ruleGuid && rule.targetSlotIndex == slot.SlotIndex);

        int count = 0;
        // The count carries over from part to part, so all share one limit: if the first brings it
        // to 150, the next starts from 150 of 200. The copy keeps the loop independent of changes
        // to the selection.
        foreach (DIYUserDefined.Rule part in parts.ToArray())
            count = AddRule(part.ruleGuid, count);
    }

    private int AddRule(string ruleGuid, int count)
    {
        foreach (DIYUserDefined.Rule rule in gameMode.CurUserDefined.Get().GetNestedChildrenRules(isRootIncluded: true, ruleGuid))
        {
            // A rule without a model adds nothing, but the loop goes on to the other nested rules.
            if (gameMode.GetBinding(rule.ruleGuid)?.reference is not { } model)
                continue;

            // Collects into a new list, so that the renderers of created wheels are not added to
            // the model's own list.
            List<MeshRenderer> renderers = [.. model.renderers];
            (model as DIYProceduralTrackReference)?.CollectCreatedRenderers(renderers);
            count = OutlineHelper.AddTargets(_outlinerCom, renderers, count, MaxOutlineTargets);
        }

        return count;
    }

    private void RefreshOutlineVisibility() => _outlinerCom.Enabled = VehicleDIYSettingKeys.Get(VehicleDIYSettingKeys.SelectionOutline, true);
}
