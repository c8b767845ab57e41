/*
 * Lists the skins of the edited vehicle, puts a chosen one on it and exports the current paint as
 * a new skin. The selection is kept by VehicleCustomTextureManager under the vehicle's ChoiceKey,
 * not in this class, so methods first change it there and then refresh the list or its mark. The
 * skin centre uses ApplySkin and ReloadSkinAsync, too.
 */
using Avalonia.Controls;
using Skins = Vantrel.Core.VehicleCustomTextureManager;

namespace Vantrel.Core;

/// <summary>Skins of the vehicle. For a new skin, the current paint is exported as textures for the player to edit.</summary>
public sealed class CamouflageCustomTexXmlComponent : CamouflageXmlComponent
{
    /// <summary>
    /// Looked up again at each use, so it follows a change at once. Empty if no skin is selected.
    /// </summary>
    private string SelectedSkin => Skins.GetSelectedLocalCustomTexture(Vehicle.ChoiceKey);

    public override void OnActivate()
    {
        view.ExportTexButton.Click += (_, _) => GameDialog.ShowInput(LocalizationManager.Get("InputSkinName"), name =>
        {
            // The dialog may be answered after the screen has closed, and Export needs the vehicle
            // and a living screen.
            if (IsAlive && !string.IsNullOrWhiteSpace(name))
                Export(name.Trim());
        });
        view.ClearCustomTexButton.Click += (_, _) => GameDialog.Ask(LocalizationManager.Get("ClearSkinQuestion"), () =>
        {
            Skins.ClearLocalCustomTexture(Vehicle.ChoiceKey);
            RefreshLocalCustomTextureList();
        }, AliveToken);
        view.SyncFolderButton.Click += (_, _) => ReloadSkinAsync().Forget("Reading a skin again");
        RefreshLocalCustomTextureList();
    }

    /// <summary>Exports the vehicle's paint as a skin. Asks before replacing one, on which the player may have worked for days.</summary>
    private void Export(string skinName)
    {
        if (IOHelper.IsPlainFileName(skinName) && Directory.Exists(Skins.GetSkinFolder(Vehicle.VehicleName, skinName)))
            GameDialog.Ask(LocalizationManager.Format("OverrideSaveFile", skinName), Write, AliveToken);
        else
            Write();

        void Write() => ExportAsync(skinName).Forget("Writing a skin");
    }

    private async Task ExportAsync(string skinName)
    {
        CancellationToken alive = AliveToken;
        // An export without a resulting folder leaves the selection as it was.
        if (await Skins.Instance.ExportTexture(Vehicle.VehicleInfo!, skinName, Vehicle.GetSkinSlots()) is not { Length: > 0 } folder || alive.IsCancellationRequested)
            return;

        // Selected before the refresh, which marks the selected skin in the new list.
        Skins.SelectLocalCustomTexture(Vehicle.ChoiceKey, folder);
        RefreshLocalCustomTextureList();
    }

    /// <summary>Updates the list of skins, and reads the files of the selected one again.</summary>
    public async Task ReloadSkinAsync()
    {
        // Comes before the refresh, so that the list is built without the forgotten skins.
        Skins.Instance.ForgetDeletedSkins();
        RefreshLocalCustomTextureList();
        if (SelectedSkin.Length == 0)
            return;

        CancellationToken alive = AliveToken;
        // The cache entry has to go first, or applying the skin could show the old textures again.
        // The replaced textures are freed only after the vehicle has received the new ones.
        Skins.Instance.InvalidateTextureCache(SelectedSkin);
        await Vehicle.ApplyLocalCustomTexture(SelectedSkin);
        if (!alive.IsCancellationRequested)
            await Skins.Instance.FreeReplacedTexturesAsync(Vehicle);
    }

    public void ApplySkin(string folder)
    {
        Vehicle.ApplyLocalCustomTexture(folder).Forget("Putting a skin on a vehicle");
        Skins.SelectLocalCustomTexture(Vehicle.ChoiceKey, folder);
        MarkChosen(view.CustomTexList, folder);
    }

    /// <summary>Lists the skins. Each folder among the vehicle's exports counts as one, even without a description.</summary>
    private void RefreshLocalCustomTextureList()
    {
        var exports = new DirectoryInfo(Skins.GetVehicleExportFolder(Vehicle.VehicleName));
        // Default EnumerationOptions skip hidden, system and inaccessible folders, so one
        // unreadable folder does not make the listing fail.
        DirectoryInfo[] folders = IOHelper.IsPlainFileName(exports.Name) && exports.Exists ? exports.GetDirectories("*", new EnumerationOptions()) : [];
        IEnumerable<(string Folder, string Name, bool IsOwn)> skins =
        [
            .. folders.OrderBy(static folder => folder.Name).Select(static folder => (Skins.NormalizeFolderPath(folder.FullName), folder.Name, true)),
            .. Skins.Instance.GetRegisteredSkins(Vehicle.VehicleName).Select(static skin => (skin.folderPath, skin.skinName, skin.IsLocalExport))
        ];

        view.CustomTexList.Children.Clear();
        // An exported skin can also be registered. DistinctBy keeps the first entry of a folder,
        // here the one from the exports. This works only while both sources write the path in the
        // same form, hence NormalizeFolderPath above.
        foreach ((string folder, string name, bool isOwn) in skins.DistinctBy(static skin => skin.Folder))
        {
            Control item = ctrl.GetTemplate("tpl-list-item")!.CloneInto(view.CustomTexList);
            item.Tag = folder;
            item.Part<TextBlock>("item-label").Text = name;
            item.Part<Control>("item-tag").IsVisible = !isOwn;
            UDocUIUtil.OnClick(item, () => ApplySkin(folder));
        }

        MarkChosen(view.CustomTexList, SelectedSkin);
    }
}
