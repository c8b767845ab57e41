using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Tells what the chosen vehicle has loaded and who commands it. A click on either leads to its screen.</summary>
public sealed class VehiclePickDetailComponent : VehiclePickXmlComponentBase
{
    private VehicleInfo? _selectedVehicle;

    public override void OnActivate() => view.VPCommanderButton.Click += (_, _) => OpenCrew();

    public override void AddListeners()
    {
        base.AddListeners();
        Entity.Get<VehiclePickCardListComponent>()!.OnVehicleSelected += OnVehicleSelected;
        VtrEventManager.AddListener<AmmunitionChangedEvent>(OnAmmunitionChanged);
        VtrEventManager.AddListener<CrewChangeEvent>(OnCrewChanged);
    }

    public override void RemoveListeners()
    {
        if (Entity.Get<VehiclePickCardListComponent>() is { } cards)
            cards.OnVehicleSelected -= OnVehicleSelected;
        VtrEventManager.RemoveListener<AmmunitionChangedEvent>(OnAmmunitionChanged);
        VtrEventManager.RemoveListener<CrewChangeEvent>(OnCrewChanged);
        base.RemoveListeners();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _selectedVehicle = null;
    }

    private void OnVehicleSelected(VehicleInfo vehicle)
    {
        _selectedVehicle = vehicle;
        RefreshCommander(vehicle);
        view.VPShellSection.IsVisible = vehicle is not FPS.SoliderInfo;
        if (vehicle is FPS.SoliderInfo soldier)
        {
            Entity.Get<VehiclePickWeaponComponent>()!.Show(soldier);
            return;
        }

        Entity.Get<VehiclePickWeaponComponent>()!.Hide();
        RefreshShells(vehicle).Forget("The shells of a vehicle");
    }

    private void RefreshCommander(VehicleInfo vehicle)
    {
        CrewData? commander = Commanders.Of(vehicle);
        view.VPCommanderButton.IsVisible = Commanders.CanHaveOne(vehicle);
        view.VPCommanderName.Text = commander?.crewName.GetDisplayName() ?? "--";
        view.VPCommanderIcon.ShowPortrait(commander);
    }

    private void OpenCrew()
    {
        if (_selectedVehicle is not null)
            CrewXmlCtrl.Open(Commanders.Of(_selectedVehicle));
    }

    private void OnCrewChanged(CrewChangeEvent change)
    {
        if (_selectedVehicle is null)
            return;

        Commanders.Assign(_selectedVehicle, change.CrewData);
        RefreshCommander(_selectedVehicle);
    }

    private void OnAmmunitionChanged(AmmunitionChangedEvent change)
    {
        if (_selectedVehicle is not null)
            OnVehicleSelected(_selectedVehicle);
    }

    private async Task RefreshShells(VehicleInfo vehicle)
    {
        List<(string Key, TankFireParameter Gun)> guns = await AmmunitionUtil.LoadTankFireParams(vehicle);
        if (!IsAlive || vehicle != _selectedVehicle)
            return;

        view.VPShellList.Children.Clear();
        TemplateSlot template = ctrl.GetTemplate("tpl-shell-item")!;
        CommonData.AmmunitionConfigure? config = AmmunitionUtil.FindConfig(vehicle.GetVehicleName());
        foreach ((string key, TankFireParameter gun) in guns)
        {
            CommonData.AmmunitionConfigure.AmmunitionSlotInfo slot = AmmunitionUtil.ResolveSlotInfo(gun, config);
            foreach (int kind in AmmunitionUtil.ResolveDisplayOrder(gun, slot))
            {
                Control row = template.CloneInto(view.VPShellList);
                UDocUIUtil.FindElement<Icon>(row, "shell-icon")!.Sprite = UiSprite.Of(gun.bulletData[kind].GetBulletIcon());
                UDocUIUtil.FindElement<TextBlock>(row, "shell-name")!.Text = gun.bulletData[kind].GetBulletName();
                UDocUIUtil.FindElement<TextBlock>(row, "shell-type")!.Text = gun.bulletData[kind].GetWarheadLocalizedName();
                UDocUIUtil.FindElement<TextBlock>(row, "shell-count")!.Text = $"×{slot.bulletArray[kind]}";
                UDocUIUtil.OnClick(row, () => OpenAmmunition(vehicle, key, kind));
            }
        }
    }

    private static void OpenAmmunition(VehicleInfo vehicle, string gun, int shell)
    {
        AmmunitionXmlCtrl.vehicleInfo = vehicle;
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.AMMUNITION_PANEL,
            screen => screen.Entity.Get<AmmunitionBeltComponent>()!.SelectBulletAt(gun, shell));
    }
}
