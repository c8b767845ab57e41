/*
 * Fills the context menu according to the payload of the clicked node. The items act when they are
 * clicked, but their targets, such as the parts to delete or the index of a shell, are fixed while
 * the menu is built. Deletions share one helper that asks the player first.
 */
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.VehicleDIY;

namespace Vantrel.Core.VehicleWorkshop;

// Context menu of a node.
public sealed partial class VehicleDIYHierarchySource
{
    public void BuildContextMenu(HierarchyNode node, IReadOnlyList<HierarchyNode> selection, UIContextMenu menu)
    {
        switch (node.payload)
        {
            case SlotRef slot:
                menu.AddItem(LocalizationManager.Get("DIY_Equip"), () => onEquipSlot?.Invoke(slot.ruleGuid, slot.slotIndex));
                break;
            case RuleRef part:
                BuildPartMenu(part.rule, menu);
                break;
            // Must come before the general SubRef case, which would offer a shell at most a focus
            // item.
            case SubRef { picked: { Kind: EVehicleSubObject.Ammo } picked }:
                BuildAmmoMenu(picked, menu);
                break;
            // A node without an object in the scene matches no case, so its menu stays empty.
            case SubRef sub when GetTarget(sub.picked) is { } target:
                menu.AddItem(LocalizationManager.Get("Focus"), () => gameMode.FocusItem(target));
                break;
        }
    }

    private void AddDelete(UIContextMenu menu, Action delete) =>
        menu.AddDivider().AddItem(LocalizationManager.Get("Delete"), () => GameDialog.Ask(LocalizationManager.Get("ConfirmDeleteItem"), delete, alive), danger: true);

    private void BuildPartMenu(DIYUserDefined.Rule rule, UIContextMenu menu)
    {
        menu.AddItem(LocalizationManager.Get("Focus"), () =>
        {
            // Pick the part first: FocusPickedRule takes no argument and works on the current
            // pick.
            onPickRule?.Invoke(BuildPath(rule.ruleGuid), rule.ruleGuid);
            gameMode.FocusPickedRule();
        });
        if (VehicleDIYGameMode.IsHull(rule))
            return;

        // Offer to delete all selected parts except hulls if this one is selected, or else only this part.
        DIYUserDefined.Rule[] targets = gameMode.SelectedRules.Contains(rule) ? gameMode.GetMovableRoots() : [rule];
        AddDelete(menu, () => gameMode.ExecuteCommand(new VehicleDIYDeleteCommand(gameMode.GetRules(), targets), isReDo: false));
    }

    private void BuildAmmoMenu(VehicleDIYPickedSubObject picked, UIContextMenu menu)
    {
        // A negative index is the group node of the shells. It stands for no single shell, so it
        // offers adding instead of copying or deleting.
        if (picked.Index < 0)
        {
            VehicleDIYSubObjects.BuildAddMenu(gameMode, BuildPath(picked.RuleGuid), picked.RuleGuid, menu, alive);
            return;
        }

        menu.AddItem(LocalizationManager.Get("CopyBullet"), () => VehicleDIYSubObjects.CopyAmmo(gameMode, picked.RuleGuid, picked.Index));
        AddDelete(menu, () => VehicleDIYSubObjects.RemoveAmmo(gameMode, picked.RuleGuid, picked.Index));
    }
}
