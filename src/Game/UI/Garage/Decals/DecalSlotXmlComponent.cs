/*
 * Shows the decal slots as a row of buttons and lets the player select or clear one. A click only
 * sets decalSlotIndex; the listener in the base class then calls Refresh, which redraws all
 * buttons, the toolbar and the hint. Buttons are matched to slots by their position in SlotList.
 */
using Avalonia.Controls;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>A button for each decal slot of the vehicle, with its image and the number of the part that it is attached to.</summary>
public sealed class DecalSlotXmlComponent : DecalXmlComponent
{
    public override void OnActivate()
    {
        foreach (int slot in Enumerable.Range(0, DecalGameMode.SLOT_NUM))
            UDocUIUtil.OnClick(ctrl.GetTemplate("tpl-slot-item")!.CloneInto(view.SlotList), () => gameMode.decalSlotIndex.Set(slot));
        view.ClearSlotButton.Click += (_, _) => gameMode.AsyncRemoveDecal(SlotId).Forget("Taking a decal off");
    }

    public override void BindL10n() => Refresh();

    protected override void Refresh()
    {
        foreach ((int id, Control button) in view.SlotList.Children.Index())
        {
            // A slot without data and a slot with empty data are both treated as null, so they
            // look the same.
            VehicleDecalPlacementData.SlotData? slot = gameMode.TryGetSlotData(id, out VehicleDecalPlacementData.SlotData? known) && !known.IsEmpty() ? known : null;
            button.Classes.Set(SelectedClass, id == SlotId);
            button.Part<Control>("slot-null").IsVisible = slot is null;
            // Counts from 1, like the list of parts: attachedIndex 0 reads "1". For an empty slot
            // the sum is null and the text empty.
            button.Part<TextBlock>("slot-index").Text = $"{slot?.attachedIndex + 1}";
            ShowPicture(button.Part<TexturePreview>("slot-thumbnail"), slot?.decalGuid ?? "", slot?.itemGuid ?? "");
        }

        view.ToolBar.IsVisible = !gameMode.IsPlaceSlotEmpty(SlotId);
        view.SlotNameLabel.Text = gameMode.GetSlotDisplayName(SlotId);
        view.HintLabel.Text = view.ToolBar.IsVisible ? LocalizationManager.Get("DecalPlaceHint") : LocalizationManager.Get("DecalPickHint");
    }
}
