using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Kill marks: the variants of one design, unlocked by kills while signed in, and the position of the selected one on the barrel.</summary>
public sealed class GunMarkMainXmlComponent : UIChildComponent<GunMarkXmlCtrl, GunMarkPanel_ViewBinding>, IUpdatable
{
    private VehicleInitSystem? _vehicle;

    /// <summary>
    /// Mark of the vehicle, as in the profile. With the debug unlock it is a copy, so that other players never see marks that were not
    /// earned.
    /// </summary>
    private VehicleGunMarkData _gunMarkData = new();

    private GunMarkData[] _allGunMarks = [];

    /// <summary>Number of the player's kills with the vehicle; null until the server has answered.</summary>
    private int? _vehicleKills;

    private Spinner? _spinner;

    public override void OnActivate()
    {
        _vehicle = GarageManager.Instance.GetVehicle() as VehicleInitSystem;
        if (_vehicle is not null)
        {
            VehicleGunMarkData kept = AchievementManager.Instance.GetOrCreateVehicleGunMarkData(_vehicle.VehicleInfo!.GetLoadGUID());
            _vehicle.vehicleGunMarkData = _gunMarkData = GameDataManager.DebugUnlockAllGunMarks ? kept.Copy() : kept;
        }

        // No unsubscribing: the view is rebuilt for each opening.
        view.CloseButton.Click += static (_, _) => Close();
        view.ClearButton.Click += (_, _) => Choose("", 0);
        view.ResetPositionButton.Click += (_, _) => Place(new VehicleGunMarkData());
        view.NationDropdown.Changed += _ => PopulateMarkGrid();
        view.InverseToggle.Changed += _ => PlaceBySliders();
        foreach (SliderField slider in (SliderField[])[view.OffsetSlider, view.VerticalOffsetSlider, view.ScaleSlider])
            slider.Changed += _ => PlaceBySliders();

        SetupNationDropdown();
        Place(_gunMarkData);
        AskForKills();
        CamouflageToggledEvent.Raise(isActive: true);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(AccountManager.Instance.SessionRevision, (_, _) => AskForKills());
    }

    public override void BindL10n()
    {
        // If a nation has several designs, add the design's name to that of the nation.
        view.NationDropdown.SetChoices([.. _allGunMarks.Select(design =>
            design.nationType.GetDisplayName() + (_allGunMarks.Count(other => other.nationType == design.nationType) > 1 ? $" · {design.Name}" : ""))]);
        PopulateMarkGrid();
    }

    public void Update(float dt) => _spinner?.Update();

    public override void OnDeactivate()
    {
        CamouflageToggledEvent.Raise(isActive: false);
        base.OnDeactivate();
    }

    private static void Close() => UDocUIManager.Instance.RemoveUI(UDocUIEnum.GUN_MARK_PANEL);

    private bool IsVariantUnlocked(int variantIndex) =>
        GameDataManager.DebugUnlockAllGunMarks || variantIndex >= 0 && variantIndex < GunMarkManager.KillThresholds.Count && _vehicleKills >= GunMarkManager.KillThresholds[variantIndex];

    private void AskForKills()
    {
        view.LoginHintLabel.IsVisible = !AccountManager.IsHttpLoginSucceed && !GameDataManager.DebugUnlockAllGunMarks;
        if (AccountManager.IsHttpLoginSucceed && _vehicle is not null)
            FetchKillsAndRefresh(AliveToken).Forget("Asking for the kills of a vehicle");
    }

    /// <summary>Preselects the design on the vehicle, else that of its nation if there is one.</summary>
    private void SetupNationDropdown()
    {
        GunMarkManager marks = GunMarkManager.Instance;
        _allGunMarks = [.. marks.GetAllGunMarks()];
        BindL10n();
        GunMarkData? first = marks.GetGunMarkByGuid(_gunMarkData.gunMarkDataGuid) ?? marks.GetGunMarkByNation(_vehicle?.VehicleInfo!.GetNationType() ?? NationType.US);
        view.NationDropdown.SetQuietly(Math.Max(0, Array.IndexOf(_allGunMarks, first)));
    }

    private void PopulateMarkGrid()
    {
        view.KillsLabel.Text = _vehicleKills is { } kills ? LocalizationManager.Format("GunMarkCurrentKills", kills) : "";
        view.MarkRow.Children.Clear();
        if (_vehicle is null || _allGunMarks.ElementAtOrDefault(view.NationDropdown.Value) is not { } design)
            return;

        // Variants beyond the last threshold cannot be unlocked.
        foreach ((int variant, Texture picture) in design.variants.Take(GunMarkManager.KillThresholds.Count).Index().Where(static one => one.Item is not null))
        {
            bool isUnlocked = IsVariantUnlocked(variant);
            string price = LocalizationManager.Format("GunMarkKillsRequired", GunMarkManager.KillThresholds[variant]);
            Control item = RootUI.GetTemplate("tpl-gunmark-item")!.CloneInto(view.MarkRow);
            item.Classes.Set("gm-mark-item-locked", !isUnlocked);
            item.Classes.Set("g-selected", isUnlocked && (design.guid, variant) == (_gunMarkData.gunMarkDataGuid, _gunMarkData.variantIndex));
            item.Part<TexturePreview>("mark-thumb").Show(picture);
            item.Part<TextBlock>("mark-lock").Text = isUnlocked ? "" : price;
            UDocUIUtil.OnClick(item, isUnlocked ? () => Choose(design.guid, variant) : () => GameDialog.ShowToast(price));
        }
    }

    /// <summary>
    /// Requests the number of kills, and shows which marks they unlock. A mounted mark stays even if it is locked: the player may have earned
    /// it on another server.
    /// </summary>
    private async Task FetchKillsAndRefresh(CancellationToken token)
    {
        (_spinner, view.LoadingSpinner.IsVisible) = (new Spinner(view.LoadingSpinner), true);
        try
        {
            VehicleStatsRow? row = await AccountManager.Instance.GetVehicleStatsRow(_gunMarkData.vehicleGuid);
            if (token.IsCancellationRequested)
                return;
            if (row is null)
            {
                AccountManager.ShowNoResponse();
                return;
            }

            _vehicleKills = row.kills;
            PopulateMarkGrid();
        }
        finally
        {
            if (!token.IsCancellationRequested)
                (_spinner, view.LoadingSpinner.IsVisible) = (null, false);
        }
    }

    private void Choose(string guid, int variant)
    {
        (_gunMarkData.gunMarkDataGuid, _gunMarkData.variantIndex) = (guid, variant);
        _vehicle?.GetOrCreateGunMarkComponent().AsyncApplyGunMark().Forget("Painting a gun mark");
        PopulateMarkGrid();
    }

    private void PlaceBySliders() => Place(new VehicleGunMarkData
    {
        forwardOffset = (float)view.OffsetSlider.Value * (view.InverseToggle.Value ? -1 : 1),
        verticalOffset = (float)view.VerticalOffsetSlider.Value,
        scale = (float)view.ScaleSlider.Value
    });

    private void Place(VehicleGunMarkData placement)
    {
        (_gunMarkData.forwardOffset, _gunMarkData.verticalOffset, _gunMarkData.scale) = (placement.forwardOffset, placement.verticalOffset, placement.scale);
        view.InverseToggle.SetQuietly(float.IsNegative(placement.forwardOffset));
        view.OffsetSlider.SetQuietly(MathF.Abs(placement.forwardOffset));
        view.VerticalOffsetSlider.SetQuietly(placement.verticalOffset);
        view.ScaleSlider.SetQuietly(placement.scale);
        _vehicle?.Entity?.Get<GunMarkComponent>()?.UpdateGunMarkParams();
    }
}
