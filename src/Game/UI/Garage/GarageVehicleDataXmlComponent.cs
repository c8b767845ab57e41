/*
 * Fills the data panel beside the garage and keeps it current. A newly loaded vehicle is drawn at
 * once, while changes of buffs or language only set a flag, which the next Update turns into a
 * single rebuild. Refresh empties the container, then BuildTankData or BuildFlightData appends
 * sections and rows cloned from templates. Name and description take a separate path,
 * RefreshVehicleInfo, which other components call too.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Describes the vehicle in the garage: its name, description and origin, and a sheet of figures.</summary>
public sealed class GarageVehicleDataXmlComponent : GarageXmlComponent, IUpdatable
{
    /// <summary>
    /// Names under which the panel's width and folded state are stored; with another name, the
    /// values saved so far would no longer be found.
    /// </summary>
    private const string StorageGroup = "GARAGE_PANEL", DataPanelWidthKey = "DATA_PANEL_WIDTH", DataPanelCollapsedKey = "DATA_PANEL_COLLAPSED";
    private const float MinWidth = 260, MaxWidthRatio = 0.45f;

    /// <summary>Values that fill a bar completely; the bars of reload and aim time are empty at theirs.</summary>
    private const float MaxHealth = 2500, MaxSpeedKmh = 75, MaxTurnRate = 50, MaxViewRange = 500, MaxReloadSeconds = 25, MaxAimSeconds = 5, MaxKnots = 600;

    /// <summary>
    /// Made in OnActivate, which must run before AddListeners passes on its Attach and Detach.
    /// </summary>
    private UIPanelResizer _resizer = null!;

    /// <summary>The vehicle whose buffs are tracked, as they change some of the figures.</summary>
    private BaseInitSystem? _trackedVehicle;
    /// <summary>
    /// _dirty asks the next Update for a rebuild. _isFilled is true only if the last rebuild found
    /// a loaded vehicle, and otherwise keeps the dock hidden.
    /// </summary>
    private bool _dirty, _isFilled;

    public override void OnActivate()
    {
        _resizer = new UIPanelResizer(
            view.VehicleDataDragHandle, view.VehicleDataPanel, view.root, UIResizeAxis.Horizontal, MinWidth, MaxWidthRatio, invertDelta: true);
        _resizer.BindFoldButton(view.VehicleDataFoldButton);
        UIPanelStorage.Bind(_resizer, StorageGroup, DataPanelWidthKey, DataPanelCollapsedKey);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(GarageManager.Instance.OnVehicleLoaded, OnVehicleLoaded);
        Listen(_resizer.Attach, _resizer.Detach);
    }

    public override void BindL10n()
    {
        RefreshVehicleInfo();
        // The row labels are translated when they are built, so a new language needs a full
        // rebuild.
        _dirty = true;
    }

    public void Update(float dt)
    {
        // However many buffs change between two updates, the sheet is rebuilt once.
        if (_dirty)
            Refresh();

        // With the equipment panel open, the data sheet stays visible even if the strip is folded: it shows the effect of the equipment.
        view.VehicleDataDock.IsVisible = _isFilled && (!Entity.Get<GarageMainXmlComponent>()!.IsStripCollapsed || UDocUIManager.Instance.IsUIShown(UDocUIEnum.EQUIPMENT_PANEL));
    }

    /// <summary>Writes the name, the description and where the vehicle comes from.</summary>
    public void RefreshVehicleInfo()
    {
        // The result is ignored on purpose: without a selection, Describe is called with null.
        GarageManager.Instance.TryGetSelectedVehicle(out VehicleInfo? vehicle);
        VehicleCardHelper.Describe(vehicle, view.VehicleNameLabel, view.VehicleDescLabel, view.VehicleLoadInfoLabel);
    }

    private void OnVehicleLoaded()
    {
        // Must come before the new vehicle is stored, since the old subscriptions are found
        // through _trackedVehicle.
        ForgetVehicle();
        _trackedVehicle = GarageManager.Instance.GetVehicle();
        if (_trackedVehicle is not null)
        {
            Listen(_trackedVehicle.VehicleBuffContainer?.OnBuffChanged, OnBuffChanged);
            // Drops the reference when the vehicle's node is destroyed, so that no dead vehicle
            // stays tracked.
            Listen(_trackedVehicle.OnSceneNodeDestroyed, ForgetVehicle);
        }

        // Also clears _dirty, so a rebuild that was still pending is not done twice.
        Refresh();
        RefreshVehicleInfo();
    }

    private void OnBuffChanged(IBuffCaster buff) => _dirty = true;

    private void ForgetVehicle()
    {
        StopListening(_trackedVehicle?.VehicleBuffContainer?.OnBuffChanged, OnBuffChanged);
        StopListening(_trackedVehicle?.OnSceneNodeDestroyed, ForgetVehicle);
        _trackedVehicle = null;
    }

    private void Refresh()
    {
        // Cleared before the early return below; otherwise a garage without a loaded vehicle would
        // run this again at every Update.
        _dirty = false;
        view.VehicleDataContainer.Children.Clear();
        _isFilled = GarageManager.Instance.GetVehicle() is { IsLoaded: true };
        if (!_isFilled)
            return;

        BaseInitSystem vehicle = GarageManager.Instance.GetVehicle()!;
        VehicleInfo info = vehicle.VehicleInfo!;
        VehicleCardHelper.ShowFlag(view.VehicleNationIcon, info);
        view.VehicleRankLabel.Text = info.GetDisplayRank();

        // There are no figures for soldiers.
        view.VehicleSheet.IsVisible = info.type != VehicleInfo.Type.Army;
        // A vehicle of neither class gets no rows, as the container was emptied above.
        if (vehicle is VehicleInitSystem ground)
            BuildTankData(ground, info);
        else if (vehicle is FlightInitSystem aircraft)
            BuildFlightData(aircraft.flightTextData!);
    }

    private void BuildFlightData(FlightTextData data)
    {
        foreach (FlightFireData weapon in data.flightFireDatas)
        {
            AddSection(weapon.weaponName);
            AddRow(LocalizationManager.Get("Capacity"), Number(weapon.TotalCapacity));
            AddRow(LocalizationManager.Get("FireRate"), Number(weapon.RoundsPerMinute) + "/min");
        }

        AddSection(LocalizationManager.Get("Survivability"));
        AddRow("HP", Number(data.HP, "#,##0"), data.HP / MaxHealth);
        AddSection(LocalizationManager.Get("Mobility"));
        AddRow(LocalizationManager.Get("Mass"), Number(data.mass, "#,##0") + " kg");
        // Knots are turned into metres a second and then into km/h: 300 knots are about 154.3 m/s,
        // shown as 556 km/h, and fill half the bar.
        AddRow(LocalizationManager.Get("MaxKnot"), $"{Number(data.TopKnots)} kn ({Number(data.TopKnots / Conversions.KnotsPerMetreASecond * Conversions.KmhPerMetreASecond)} km/h)", data.TopKnots / MaxKnots);
    }

    private void BuildTankData(VehicleInitSystem vehicle, VehicleInfo info)
    {
        ObservedList<TankFire> guns = vehicle.vehicleComponents.tankfireList;
        for (int i = 0; i < guns.Count; i++)
        {
            string title = LocalizationManager.Get("FirePower");
            // Guns are numbered from 1, and only if there are several.
            AddSection(guns.Count > 1 ? $"{title}-{i + 1}" : title);
            BuildFireData(guns[i]);
        }

        int health = vehicle.CurPlayerStateParam.Health;
        AddSection(LocalizationManager.Get("Survivability"));
        // MaxHealth is a float, so the integer is not cut off in the division: 1250 fills half the
        // bar.
        AddRow("HP", Number(health, "#,##0"), health / MaxHealth);

        (float speed, _, float turning) = vehicle.GetTopSpeeds();
        AddSection(LocalizationManager.Get("Mobility"));
        // Kilograms to tonnes: 45500 becomes 45.5 t.
        AddRow(LocalizationManager.Get("Mass"), Number(vehicle.CurEngineParam.Mass / 1000f, "#,##0.#") + " t");
        AddRow(LocalizationManager.Get("MaxSpeed"), Number(speed) + " km/h", speed / MaxSpeedKmh);
        AddRow(LocalizationManager.Get("AngularVelocity"), Number(turning) + "°/s", turning / MaxTurnRate);

        AddSection(LocalizationManager.Get("Misc"));
        AddRow(LocalizationManager.Get("ViewRange"), Number(vehicle.GetViewDistance()) + " m", vehicle.GetViewDistance() / MaxViewRange);
        AddRow(LocalizationManager.Get("RepairCost"), Number(info.GetRepairCost(isMultiplayer: false), "#,##0"));
    }

    private void BuildFireData(TankFire gun)
    {
        TankFireParameter numbers = gun.tankFireParam!;
        // One figure for each shell, in the order of bulletData; the penetration row uses the same
        // order, so the figures can be read in pairs.
        AddRow(LocalizationManager.Get("Damage"), string.Join('/', numbers.bulletData.Select(shell => shell.GetDamage(gun, 0))));
        AddRow(LocalizationManager.Get("Penetration"), string.Join('/', numbers.bulletData.Select(shell => shell.GetPenetration(gun, 0))));
        // A fire state without a case here adds no reload row.
        switch (numbers.fireState)
        {
            case FireState.Simple:
                // Less time is better, so the bar is inverted: 5 seconds fill 0.8 of it. At 30
                // seconds the ratio is -0.2, which the bar shows as empty.
                AddRow(LocalizationManager.Get("ReloadTime"), Seconds(gun.GetReloadTime()), 1 - gun.GetReloadTime() / MaxReloadSeconds);
                break;
            case FireState.Advance:
                AddRow(LocalizationManager.Get("MegaSize"), Number(numbers.advanceFireClass.MaxSmallAmmo));
                AddRow(LocalizationManager.Get("LongReloadTime"), Seconds(gun.GetReloadSpeedBuffedValue(numbers.advanceFireClass.LargeReloadTime)));
                AddRow(LocalizationManager.Get("ShortReloadTime"), Seconds(gun.GetReloadSpeedBuffedValue(numbers.advanceFireClass.SmallReloadTime)));
                break;
            case FireState.Drum:
                // Each reload time is adjusted for buffs on its own, and the unit is written once
                // at the end, as in 2.0/2.5/3.0s.
                AddRow(LocalizationManager.Get("ReloadTime"), string.Join('/', numbers.drumFire.reloadTime.Select(time => Number(gun.GetReloadSpeedBuffedValue(time), "0.0"))) + "s");
                break;
        }

        // Without dispersion there is no aiming time.
        if (GameDataManager.DispersionMode)
            AddRow(LocalizationManager.Get("AimTime"), Seconds(numbers.fireSpread.aimTime), 1 - numbers.fireSpread.aimTime / MaxAimSeconds);
    }

    private static string Number(float value, string format = "0") => LocalizationManager.Number(value, format);

    private static string Seconds(float value) => Number(value, "0.0") + "s";

    private void AddSection(string title) => Add("tpl-data-section").Part<TextBlock>("section-title").Text = title;

    private void AddRow(string label, string value) => Write(Add("tpl-data-row"), label, value);

    /// <param name="ratio">Filled fraction of the bar, clamped to 0 to 1.</param>
    private void AddRow(string label, string value, float ratio)
    {
        Control row = Add("tpl-data-row-bar");
        Write(row, label, value);
        row.Part<Bar>("bar-fill").Value = ratio;
    }

    /// <summary>
    /// Clones go into the container one after another, so the order of the calls is the order on
    /// the sheet. The template's name must exist in the screen's document, as the result is not
    /// checked for null.
    /// </summary>
    private Control Add(string template) => ctrl.GetTemplate(template)!.CloneInto(view.VehicleDataContainer);

    private static void Write(Control row, string label, string value)
    {
        row.Part<TextBlock>("row-label").Text = label;
        row.Part<TextBlock>("row-value").Text = value;
    }
}
