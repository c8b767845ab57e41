/*
 * Builds the list of decals from the catalog, one collapsible section per group, and puts a
 * clicked decal on the vehicle. Cells are added in two stages, a preview and then the rest on
 * demand, and each loads its picture when it is created. A click adds the decal to the selected
 * slot and, once it has loaded, places it along a ray to its part.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>All decals, by group. Only two rows of each group are visible at first, so that fewer images have to be loaded.</summary>
public sealed class DecalItemListXmlComponent : DecalXmlComponent
{
    private const int NUMBER_CELL_PER_ROW = 4, PREVIEW_ROW_COUNT = 2;
    private const string COLLAPSED_CLASS = "dc-group-collapsed";

    /// <summary>
    /// The texts are set while the cells are built, so the whole list is built anew. Groups that
    /// the player had expanded return to their preview.
    /// </summary>
    public override void BindL10n()
    {
        view.DecalList.Children.Clear();
        DecalCatalog.Build().ForEach(AddGroup);
    }

    private static string SubtitleOf(DecalCatalogGroup group)
    {
        string author = group.author.Length > 0 ? LocalizationManager.Format("SkinCenterAuthorFormat", group.author) : "";
        // Trim removes the separating spaces if author or version is missing. If both are, the
        // text is empty and AddGroup hides the label.
        return $"{author}  {(group.version > 0 ? $"{LocalizationManager.Get("Version")} {group.version}" : "")}".Trim();
    }

    private void AddGroup(DecalCatalogGroup group)
    {
        Control root = ctrl.GetTemplate("tpl-decal-group")!.CloneInto(view.DecalList);
        (Panel body, Button more, TextBlock author) = (root.Part<Panel>("group-body"), root.Part<Button>("group-more"), root.Part<TextBlock>("group-author"));
        root.Part<TextBlock>("group-name").Text = group.displayName;
        root.Part<TextBlock>("group-count").Text = $"{group.items.Count}";
        author.Text = SubtitleOf(group);
        author.IsVisible = author.Text.Length > 0;

        UDocUIUtil.OnClick(root.Part<Control>("group-header"), () => root.Classes.Set(COLLAPSED_CLASS, !root.Classes.Contains(COLLAPSED_CLASS)));
        more.Click += (_, _) => FillUpTo(group.items.Count);
        FillUpTo(NUMBER_CELL_PER_ROW * PREVIEW_ROW_COUNT);

        // Skips the cells that exist and adds only the missing ones, so the body may contain
        // nothing but cells. In a group of 11, the first call adds 8 and the button reads (+3); a
        // click adds the last 3 and hides the button.
        void FillUpTo(int count)
        {
            foreach (DecalPickInfo item in group.items.Take(count).Skip(body.Children.Count))
                AddCell(body, item);

            int hidden = group.items.Count - body.Children.Count;
            (more.IsVisible, ((TextBlock)more.Content!).Text) = (hidden > 0, $"{LocalizationManager.Get("ViewMore")} (+{hidden})");
        }
    }

    private void AddCell(Panel body, DecalPickInfo item)
    {
        Control cell = ctrl.GetTemplate("tpl-decal-item")!.CloneInto(body);
        cell.Tag = item.decalGuid + item.itemGuid;
        cell.Part<TextBlock>("cell-name").Text = item.GetDisplayName();
        ShowPicture(cell.Part<TexturePreview>("cell-img"), item.decalGuid, item.itemGuid);
        UDocUIUtil.OnClick(cell, () => PickAsync(item).Forget("Putting a decal on"));
    }

    /// <summary>Places a new decal, which would otherwise start inside the vehicle, on the side that faces the camera.</summary>
    private async Task PickAsync(DecalPickInfo item)
    {
        (CancellationToken alive, int slot) = (AliveToken, SlotId);
        // Loading takes time, so the slot and the token were read beforehand. The selection may
        // differ afterwards, or the screen may be closed.
        await gameMode.AsyncAddDecal(item);
        // Only a decal at exactly zero still needs a place; any other position counts as placed
        // and is kept. A slot emptied meanwhile has nothing to place.
        if (alive.IsCancellationRequested || !gameMode.TryGetSlotData(slot, out VehicleDecalPlacementData.SlotData? data) ||
            !gameMode.TryGetInstanceObject(slot, out SceneObject? placed) || placed.Transform.LocalPosition != Vector3.Zero)
            return;

        // Another slot may have been selected meanwhile; the sliders apply to the selected slot only.
        Ray ray = gameMode.RayToPart(data.attachedIndex);
        if (slot == SlotId)
            Entity.Get<DecalInteractXmlComponent>()!.PlaceAlong(ray);
        else
            gameMode.RayCastDecalFromRay(slot, ray);
    }
}
