/*
 * Edits the paint of one vehicle and shows each change on it at once. The handlers of buttons,
 * sliders and pickers pass their edit to Change, which runs it on Paint, applies the paint for the
 * edited season and refreshes the colour buttons. The season in camoType decides which pattern,
 * intensity, dirt and colours are read and written, while the mask is shared by the seasons.
 * OnActivate has to run first, since it sets Paint and the colour picker that the other methods
 * use.
 */
using Avalonia.Controls;
using Season = Vantrel.Core.MapData.Season;

namespace Vantrel.Core;

/// <summary>
/// Edits the vehicle's paint: pattern, colours and dirt of one season, and the mask. Can copy the whole paint to other vehicles.
/// </summary>
public sealed class CamouflageMainXmlComponent : CamouflageXmlComponent
{
    /// <summary>
    /// Created in OnActivate and owned by this component, which disposes of it in OnDeactivate.
    /// </summary>
    private ColorPickerElement _colorPicker = null!;

    /// <summary>The pattern whose colours the screen offers; null for none.</summary>
    private CamouflageData? _camoData;

    /// <summary>The edited season. The vehicle shows it while the screen is open.</summary>
    public PropValue<Season> camoType { get; } = new(Season.Spring);

    /// <summary>The vehicle's paint. This is the profile's own object, so changes to it are changes to the profile.</summary>
    public VehicleCamoData Paint { get; private set; } = null!;

    private Season EditedSeason => camoType.Get();

    public override void OnActivate()
    {
        // Has to precede the calls below: ShowSeason and RefreshCamoIcons read Paint.
        Paint = AchievementManager.Instance.GetVehicleCamoData(Vehicle.ChoiceKey);
        _colorPicker = ColorPickerElement.Create((Panel)view.root);
        view.CustomTexSection.IsVisible = view.MaskSection.IsVisible = !GameDataManager.isSupervisedVersion;

        // No unsubscribing: the view is rebuilt for each opening.
        view.CloseButton.Click += static (_, _) => Close();
        view.SyncButton.Click += (_, _) => PickOtherVehicles();
        view.ClearCamouflageButton.Click += (_, _) => SetPattern("");
        view.ClearPatternButton.Click += (_, _) => AskToResetColors();
        view.ClearMaskButton.Click += (_, _) => SetMask("");
        // IntensityIn, DirtIn and PatternIn return references, so assigning to the call writes
        // into the paint itself.
        view.IntensitySlider.Changed += fraction => Change(() => Paint.IntensityIn(EditedSeason) = fraction);
        view.DirtySlider.Changed += fraction => Change(() => Paint.DirtIn(EditedSeason) = fraction);
        foreach ((Season season, Button tab, _) in Tabs())
            tab.Click += (_, _) => ShowSeason(season);
        foreach ((eCamoChannel channel, Button swatch) in Swatches())
            swatch.Click += (_, _) => PickColor(channel);

        // Selects the tab and fills the sliders, and through Change also puts the vehicle into the
        // edited season.
        ShowSeason(EditedSeason);
        RefreshCamoIcons();
        CamouflageToggledEvent.Raise(isActive: true);
    }

    /// <summary>
    /// Uses the colour picker and Paint, so it must not run before OnActivate.
    /// </summary>
    public override void BindL10n()
    {
        _colorPicker.SetTitle(LocalizationManager.Get("CamoPattern"));
        RefreshMaskList();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<CamouflagePickEvent>(OnPatternPicked);
    }

    public override void OnDeactivate()
    {
        _colorPicker.Dispose();
        // Season.None ends the display of the edited season. A vehicle that is already gone, or a
        // game that is quitting, has nothing left to restore.
        if (Vehicle.Exists() && !GameRoot.IsQuitting)
            Vehicle.AsyncApplyVehicleCamoData(Season.None);
        CamouflageToggledEvent.Raise(isActive: false);
        base.OnDeactivate();
    }

    private static void Close() => UDocUIManager.Instance.RemoveUI(UDocUIEnum.CAMOUFLAGE_PANEL);

    private (Season Season, Button Tab, TexturePreview Icon)[] Tabs() =>
        [(Season.Spring, view.SpringButton, view.SpringIcon), (Season.Summer, view.SummerButton, view.SummerIcon), (Season.Winter, view.WinterButton, view.WinterIcon)];

    private (eCamoChannel Channel, Button Swatch)[] Swatches() =>
    [
        (eCamoChannel.D, view.PatternBlackButton), (eCamoChannel.R, view.PatternRedButton), (eCamoChannel.G, view.PatternGreenButton), (eCamoChannel.B, view.PatternBlueButton)
    ];

    /// <summary>Applies a change to the paint, and updates vehicle and screen.</summary>
    private void Change(Action change)
    {
        // Runs before the lines below because the change may switch the season itself, as in
        // ShowSeason. EditedSeason then already gives the new one, for the vehicle as well as for
        // the colours.
        change();
        Vehicle.vehicleCamoData = Paint;
        Vehicle.AsyncApplyVehicleCamoData(EditedSeason);
        RefreshCamoColorEdits().Forget("The colours of a pattern");
    }

    private void ShowSeason(Season season)
    {
        // The season changes first, so the sliders below are filled for the season that is now
        // edited. They are set quietly, since showing a stored value is not an edit.
        Change(() => camoType.Set(season));
        view.IntensitySlider.SetQuietly(Paint.IntensityIn(season));
        view.DirtySlider.SetQuietly(Paint.DirtIn(season));
        foreach ((Season own, Button tab, _) in Tabs())
            tab.Classes.Set(SelectedClass, own == season);
    }

    /// <summary>
    /// A pick without a pattern becomes the empty name, the same as the clear button.
    /// </summary>
    private void OnPatternPicked(CamouflagePickEvent pick) => SetPattern(pick.CamoProxy?.GetDescription().name ?? "");

    private void SetPattern(string name)
    {
        // The paint changes first, because RefreshCamoIcons reads the pattern names back from it.
        Change(() => Paint.PatternIn(EditedSeason) = name);
        MarkChosen(view.CamoGrid, name);
        RefreshCamoIcons();
    }

    private void RefreshCamoIcons()
    {
        foreach ((Season season, _, TexturePreview icon) in Tabs())
            ShowPattern(icon, CamouflageManager.Instance.GetCamoByName(Paint.PatternIn(season)));
    }

    /// <summary>Hides the colour buttons for full-colour patterns, which have no colours to choose.</summary>
    private async Task RefreshCamoColorEdits()
    {
        (CancellationToken alive, string name) = (AliveToken, Paint.PatternIn(EditedSeason));
        // A name that the manager does not know gives null, and the colour section is then hidden.
        CamouflageData? pattern = CamouflageManager.Instance.GetCamoByName(name) is { } known ? await known.AsyncLoadAsset() : null;
        // While the asset loaded, the player may have chosen another pattern or season. Going from
        // pattern A to B, a late answer for A is dropped here. If the name is still the same the
        // answer fits, even after a change of season, since the colours below are read for the
        // season edited now.
        if (alive.IsCancellationRequested || name != Paint.PatternIn(EditedSeason))
            return;

        _camoData = pattern is { texType: CamouflageData.TexType.Mask } ? pattern : null;
        view.PatternSection.IsVisible = _camoData is not null;
        view.PatternIcon.Show(_camoData?.mask);
        foreach ((eCamoChannel channel, Button swatch) in _camoData is null ? [] : Swatches())
            ((Border)swatch.Content!).Background = HudColors.Brush(_camoData!.GetCamoMaskColor(Vehicle.ChoiceKey, channel, EditedSeason, null));
    }

    private void PickColor(eCamoChannel channel)
    {
        // The buttons can be clicked before a pattern has loaded.
        if (_camoData is not { } pattern)
            return;

        Color first = pattern.GetCamoMaskColor(Vehicle.ChoiceKey, channel, EditedSeason, null);
        // Noted once, when the picker opens. The first pick may store a colour for the channel, so
        // a check during later picks could no longer tell whether the player had one before.
        // Without one, going from the pattern's colour to red and back again removes the entry
        // instead of storing the pattern's colour.
        bool isPlayers = Paint.camoMaskColors.Exists(own => own.camoChannel == channel && own.camoSeason == EditedSeason);
        _colorPicker.Show(first, color => Change(() =>
        {
            // This is the pattern's own colour: clear the player's colour, which would otherwise apply to other patterns, too.
            if (color == first && !isPlayers)
                pattern.ClearCamoMaskColor(Vehicle.ChoiceKey, channel, EditedSeason);
            else
                pattern.SetCamoMaskColor(Vehicle.ChoiceKey, channel, EditedSeason, color);
        }));
    }

    /// <summary>
    /// Removes the player's colours of the edited season in all channels; those of other seasons
    /// stay.
    /// </summary>
    private void AskToResetColors() => GameDialog.Ask(LocalizationManager.Get("ResetCamoColorQuestion"),
        () => Change(() => Paint.camoMaskColors.RemoveAll(color => color.camoSeason == EditedSeason)), AliveToken);

    private void RefreshMaskList()
    {
        // BindL10n can run more than once, so the old items go before the list is filled again.
        view.MaskList.Children.Clear();
        foreach (MaskTexture mask in MaskTextureManager.Instance.GetMaskTextureList())
        {
            Control item = ctrl.GetTemplate("tpl-list-item")!.CloneInto(view.MaskList);
            item.Tag = mask.guid;
            item.Part<TextBlock>("item-label").Text = mask.maskDisplayName.GetDisplayName();
            UDocUIUtil.OnClick(item, () =>
            {
                SetMask(mask.guid);
                GameDialog.ShowToast(mask.maskDisplayName.GetDisplayName());
            });
        }

        MarkChosen(view.MaskList, Paint.maskTexGuid);
    }

    private void SetMask(string guid)
    {
        Change(() => Paint.maskTexGuid = guid);
        MarkChosen(view.MaskList, guid);
    }

    /// <summary>
    /// The paint is held as a reference and copied only when the player confirms, so it includes
    /// edits made until then.
    /// </summary>
    private void PickOtherVehicles()
    {
        (VehicleCamoData paint, VehicleInfoManager vehicles) = (Paint, VehicleInfoManager.Instance);
        ModeAPI.ShowVehicleQueuePicker("SyncCamouflage", new ClientUserVehicleQueue(), vehicles.GetAllDriveableVehicleList(ignoreModule: true).Count, picked =>
        {
            // OfType drops the GUIDs for which no vehicle is found.
            foreach (VehicleInfo other in picked.vehicleGuids.Select(guid => vehicles.GetVehicleInfoByGuid(guid, checkKey: true)).OfType<VehicleInfo>())
                AchievementManager.Instance.GetVehicleCamoData(other.GetChoiceKey()).CopyFrom(paint);
            // Saved once, after the paint has been copied to the last vehicle.
            AchievementManager.Instance.SaveStorage();
        });
    }
}
