using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Parts of the vehicle that decals can attach to. A click on a part attaches the selected decal to it.</summary>
public sealed class DecalHierarchyXmlComponent : DecalXmlComponent
{
    /// <summary>Text keys for the parts of each turret. In the list of parts, the hull is first, followed by all turrets.</summary>
    private static readonly string[] TurretParts = ["DecalOnTurret", "DecalOnGun", "Barrel"];

    public override void OnActivate()
    {
        foreach (int part in Enumerable.Range(0, gameMode.slots.Count))
            UDocUIUtil.OnClick(ctrl.GetTemplate("tpl-hierarchy-item")!.CloneInto(view.HierarchyList), () => gameMode.ReattachSlot(SlotId, part));
    }

    public override void BindL10n()
    {
        foreach ((int part, Control row) in view.HierarchyList.Children.Index())
            row.Part<TextBlock>("hierarchy-name").Text = $"[{part + 1}] {LocalizationManager.Get(part == 0 ? "DecalOnHull" : TurretParts[(part - 1) % TurretParts.Length])}";
    }

    protected override void Refresh()
    {
        int holder = gameMode.TryGetSlotData(SlotId, out VehicleDecalPlacementData.SlotData? slot) && !slot.IsEmpty() ? slot.attachedIndex : -1;
        foreach ((int part, Control row) in view.HierarchyList.Children.Index())
            row.Classes.Set(SelectedClass, part == holder);
    }
}
