/*
 * Fills the commander and ammunition parts of the screen when the card list reports a selection,
 * and again for the same vehicle when a profile is saved. For a soldier, the shell section is
 * hidden and VehiclePickWeaponComponent takes over; for other vehicles that component is hidden
 * and the shells load asynchronously. The last selection is kept so that clicks, crew changes and
 * finished loads can be checked against it.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Ammunition and commander of the selected vehicle. A click on either opens its screen.</summary>
public sealed class VehiclePickDetailComponent : VehiclePickXmlComponentBase
{
    private VehicleInfo? _selectedVehicle;

    public override void OnActivate() => view.VPCommanderButton.Click += (_, _) => OpenCrew();

    public override void AddListeners()
    {
        base.AddListeners();
        Entity.Get<VehiclePickCardListComponent>()!.OnVehicleSelected += OnVehicleSelected;
        Listen<CrewChangeEvent>(OnCrewChanged);
        Listen<ProfileSavedEvent>(OnProfileSaved);
    }

    /// <summary>
    /// Repeats the whole selection path, so that commander, shells or weapon presets are read anew
    /// after a save. Before the first selection there is nothing to refresh.
    /// </summary>
    private void OnProfileSaved(ProfileSavedEvent saved)
    {
        if (_selectedVehicle is not null)
            OnVehicleSelected(_selectedVehicle);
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
        CrewData? commander = CommanderAssignments.Of(vehicle);
        view.VPCommanderButton.IsVisible = CommanderAssignments.CanHaveOne(vehicle);
        view.VPCommanderName.Text = commander?.crewName.GetDisplayName() ?? "--";
        view.VPCommanderIcon.ShowPortrait(commander);
    }

    private void OpenCrew()
    {
        if (_selectedVehicle is not null)
            CrewXmlCtrl.Open(CommanderAssignments.Of(_selectedVehicle));
    }

    /// <summary>
    /// Records the assignment without redrawing. The name and portrait change when RefreshCommander
    /// next runs, on a selection or a saved profile.
    /// </summary>
    private void OnCrewChanged(CrewChangeEvent change)
    {
        if (_selectedVehicle is not null)
            CommanderAssignments.Assign(_selectedVehicle, change.CrewData);
    }

    private async Task RefreshShells(VehicleInfo vehicle)
    {
        List<(string Key, TankFireParameter Gun)> guns = await AmmunitionUtil.LoadTankFireParams(vehicle);
        IReadOnlyList<FlightFireData> weapons = await AmmunitionUtil.LoadFlightWeapons(vehicle);
        // Without this check, a slow load for an earlier vehicle could replace the shells of the
        // current one.
        if (!IsAlive || vehicle != _selectedVehicle)
            return;

        // Nothing below awaits, so two refreshes of the same vehicle do not mix their rows: each
        // clears the list and refills it in one go.
        view.VPShellList.Children.Clear();
        TemplateSlot template = ctrl.GetTemplate("tpl-shell-item")!;
        foreach ((string gun, int kind, BulletData shell, int count) in AmmunitionUtil.LoadedShells(guns, vehicle))
            AddRow(shell, shell.GetBulletName(), count, gun, kind);

        // An aircraft gets one row per kind of weapon, as the pilot cannot choose the belt.
        foreach (FlightFireData weapon in weapons.Where(static weapon => weapon.Bullets.Count > 0))
            AddRow(weapon.Bullets[0], weapon.weaponName, weapon.TotalCapacity, weapon.weaponName, 0);

        // The click handler captures gun and kind to preselect the same shell in the ammunition
        // screen. Aircraft weapons pass 0, the index of the bullet their row displays.
        void AddRow(BulletData shell, string name, int count, string gun, int kind)
        {
            Control row = template.CloneInto(view.VPShellList);
            row.Part<Icon>("shell-icon").Sprite = UiSprite.Of(shell.GetBulletIcon());
            row.Part<TextBlock>("shell-name").Text = name;
            row.Part<TextBlock>("shell-type").Text = shell.GetWarheadLocalizedName();
            row.Part<TextBlock>("shell-count").Text = $"×{count}";
            UDocUIUtil.OnClick(row, () => OpenAmmunition(vehicle, gun, kind));
        }
    }

    private static void OpenAmmunition(VehicleInfo vehicle, string gun, int shell)
    {
        AmmunitionXmlCtrl.vehicleInfo = vehicle;
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.AMMUNITION_PANEL,
            screen => screen.Entity.Get<AmmunitionBeltComponent>()!.SelectBulletAt(gun, shell));
    }
}
