/*
 * Holds the test shell and the other settings of the armour view and passes changes on. OnActivate
 * builds a default shell and connects the controls; InitResources must follow, as it relies on
 * that shell, and adapts the controls to the inspected vehicle. Picking a vehicle loads its
 * shells, and SelectBullet replaces the test shell with a copy. Changes of shell, penetration or
 * distance update the labels, refresh the hit information and send an event. The damage mode is
 * global state in GameDataManager, which the screen changes while it is open.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>
/// Settings of the armour view: test shell, distance, damage mode, and ammunition load. Each change is sent to the inspector as an event.
/// </summary>
public sealed class ArmorMainXmlComponent : ArmorXmlComponent
{
    public const float FirstDistance = 10;

    private const float FirstPenetration = 60;
    private const string Selected = "g-selected";

    private float _distance = FirstDistance;
    private List<BulletData> _bulletList = [];
    private SimulateFireState? _simulateFireState;
    /// <summary>
    /// One material shared by the default shell and the copies made in SelectBullet, which
    /// overwrites its values for each choice.
    /// </summary>
    private WarheadMaterial _testWarhead = null!;

    /// <summary>Damage mode when the screen opened, restored on closing.</summary>
    private EDamageMode _damageMode;

    /// <summary>
    /// SelectBullet replaces this object and the penetration slider changes it in place, so read it
    /// anew for each use.
    /// </summary>
    public BulletData TestBullet { get; private set; } = null!;

    /// <summary>Whether a tap fires the test shell.</summary>
    public bool IsModuleReplay { get; private set; }

    public override void OnActivate()
    {
        _damageMode = GameDataManager.DamageMode;
        _testWarhead = new WarheadMaterial();
        TestBullet = new PenetrateBullet
        {
            warHeadMaterial = _testWarhead,
            damage = 100,
            caliber = 88,
            velocity = 773,
            moduleData = new InternalModuleBulletData { fuseDelay = 1.2f, explosiveMassEqualTNT = 215, mass = 10.2f },
            bulletVFX = new BulletVFX { hitArmor = "ArmorHit_Middle", hitArmorRicochet = "ArmorRicochet", hitGround = "GroundHit_Middle" }
        };

        ShotLegend.Paint(view.TNTExplosionLabel, view.KineticFragmentLabel, view.MetalJetLabel, view.OverpressureLabel);
        // The test shell must exist by now, as these calls read it. Their order decides the first
        // view: OnModuleReplayChanged selects thickness, and OnPenetrationChanged then switches to
        // protection.
        OnModuleReplayChanged(false);
        SetDamageMode(_damageMode);
        OnPenetrationChanged(FirstPenetration);
        view.DistanceSlider.SetQuietly(_distance);

        // No unsubscribing: the view is rebuilt for each opening.
        view.CloseButton.Click += static (_, _) => ArmorInspectService.End();
        view.StaticArmorButton.Click += (_, _) => ShowThickness();
        view.RuntimeEffectiveArmorButton.Click += (_, _) => ShowProtection();
        view.RepairButton.Click += static (_, _) => VtrEventManager.FastDispatchEvent<InspectRepairEvent>();
        view.PickVehicleButton.Click += (_, _) => PickVehicle();
        foreach ((Button button, EDamageMode mode) in ModeButtons())
            button.Click += (_, _) => OnDamageModeClicked(mode);

        view.DistanceSlider.Changed += OnDistanceChanged;
        view.PenetrationSlider.Changed += OnPenetrationChanged;
        view.ModuleReplayToggle.Changed += OnModuleReplayChanged;
        view.ModuleDisplayToggle.Changed += OnModuleDisplayChanged;
    }

    public override void BindL10n()
    {
        UpdateBulletInfo();
        RefreshDistance();
    }

    public override void OnDeactivate()
    {
        GameDataManager.DamageMode = _damageMode;
        base.OnDeactivate();
    }

    public void InitResources(SimulateFireState simulateFireState, BaseInitSystem vehicle)
    {
        _simulateFireState = simulateFireState;
        if (vehicle.ModuleManager is null)
        {
            // Without a module manager the two module modes cannot be offered, so health remains.
            // OnDeactivate still restores the mode found on opening.
            SetDamageMode(EDamageMode.HealthBased);
            view.HybridBasedButton.IsVisible = view.ModuleBasedButton.IsVisible = false;
        }

        view.AmmunitionSection.IsVisible = vehicle is VehicleInitSystem;
        if (vehicle is not VehicleInitSystem tank)
            return;

        // Called once by hand for a full load, since the slider's handler is attached only
        // afterwards.
        UpdateAmmoRatio(1, tank);
        view.AmmoCountSlider.SetQuietly(1);
        view.AmmoCountSlider.Changed += ratio => UpdateAmmoRatio(ratio, tank);
    }

    /// <summary>
    /// Outside replay, or before InitResources, a tap does nothing here.
    /// </summary>
    public void HandleTapRay(Ray ray)
    {
        if (IsModuleReplay)
            _simulateFireState?.SimulateFire(ray, TestBullet, _distance);
    }

    /// <summary>Offers the shells of a vehicle as test shells, and selects the first.</summary>
    public async Task OnVehiclePicked(VehicleInfo vehicle)
    {
        // Taken before the wait, as the screen can close while the shells load; the result is then
        // dropped without touching the view.
        CancellationToken alive = AliveToken;
        List<BulletData> shells = await VehicleTextDataManager.LoadVehicleBulletList(vehicle);
        if (alive.IsCancellationRequested)
            return;

        _bulletList = shells;
        view.BulletRadioContainer.Children.Clear();
        view.BulletRadioContainer.IsVisible = shells.Count > 0;
        foreach ((int index, BulletData shell) in shells.Index())
        {
            Control item = ctrl.GetTemplate("tpl-radio-item")!.CloneInto(view.BulletRadioContainer);
            item.Part<Icon>("radio-icon").Sprite = UiSprite.Of(shell.GetActualBullet(0).GetBulletIcon());
            item.Part<TextBlock>("radio-label").Text = shell.GetBulletName();
            UDocUIUtil.OnClick(item, () => SelectBullet(index));
        }

        // An empty list fails the range check in SelectBullet, so the previous test shell stays in
        // use.
        SelectBullet(0);
    }

    public void SelectBullet(int index)
    {
        if (index < 0 || index >= _bulletList.Count)
            return;

        // Relies on the radio items having the same order as _bulletList.
        foreach ((int itemIndex, Control item) in view.BulletRadioContainer.Children.Index())
            item.Classes.Set(Selected, itemIndex == index);

        // Use a copy, as the slider must not change what the vehicle fires in battle.
        BulletData shell = _bulletList[index].GetActualBullet(0).Copy();
        (_testWarhead.drag, _testWarhead.demarreConst, _testWarhead.penetrationVsAngleCoff) = (shell.GetDrag(), shell.GetDemarreConst(), shell.GetPenetrationVsAngleCoff());
        shell.warHeadMaterial = _testWarhead;
        // Must be set before OnPenetrationChanged, which writes to TestBullet.
        TestBullet = shell;
        OnPenetrationChanged(shell.penetration);
    }

    private static void OnModuleDisplayChanged(bool isOn) => VtrEventManager.DispatchEvent(new InspectDisplayModuleEvent { isDisplayModule = isOn });

    private (Button Button, EDamageMode Mode)[] ModeButtons() =>
    [
        (view.HealthBasedButton, EDamageMode.HealthBased), (view.HybridBasedButton, EDamageMode.HybridHealthModuleBased), (view.ModuleBasedButton, EDamageMode.ModuleBased)
    ];

    private void PickVehicle() => ModeAPI.ShowVehiclePicker("SelectVehicles", vehicle =>
    {
        // The picker can answer after the screen has closed.
        if (IsAlive)
            OnVehiclePicked(vehicle).Forget("Loading the test shells");
    });

    private void ShowThickness()
    {
        VtrEventManager.DispatchEvent(new InspectStaticArmorEvent { TestBullet = TestBullet });
        OfferOtherView(isProtection: false);
    }

    private void ShowProtection()
    {
        VtrEventManager.DispatchEvent(new InspectRuntimeArmorEvent { TestBullet = TestBullet });
        OfferOtherView(isProtection: true);
    }

    /// <summary>
    /// The visible button is the one that leads to the other view, while the visible legend belongs
    /// to the current one.
    /// </summary>
    private void OfferOtherView(bool isProtection)
    {
        view.StaticArmorButton.IsVisible = view.ProtectionLegend.IsVisible = isProtection;
        view.RuntimeEffectiveArmorButton.IsVisible = view.ThicknessLegend.IsVisible = !isProtection;
    }

    private void OnModuleReplayChanged(bool isOn)
    {
        // Set first, as UpdateBulletInfo hides the penetration slider by it, and
        // ArmorHitInfoXmlComponent.Refresh hides the list and the marker by it.
        IsModuleReplay = view.RepairButton.IsVisible = view.TrajectoryLegend.IsVisible = isOn;
        ShowThickness();
        UpdateBulletInfo();
        ctrl.RefreshHitInfo();
    }

    private void OnDamageModeClicked(EDamageMode mode)
    {
        SetDamageMode(mode);
        ShowProtection();
    }

    private void SetDamageMode(EDamageMode mode)
    {
        // Must come first, as the toggles and UpdateBulletInfo below depend on the mode.
        GameDataManager.DamageMode = mode;
        foreach ((Button button, EDamageMode own) in ModeButtons())
            button.Classes.Set(Selected, own == mode);

        foreach (Toggle toggle in (Toggle[])[view.ModuleReplayToggle, view.ModuleDisplayToggle])
        {
            // Switch a hidden toggle off, as the player could not.
            ((Control)toggle.Parent!).IsVisible = GameDataManager.IsModuleMode;
            // This cannot switch a toggle on: one that is off stays off, and one that is on keeps
            // its state just in a module mode.
            toggle.Value &= GameDataManager.IsModuleMode;
        }

        UpdateBulletInfo();
    }

    private void OnPenetrationChanged(float millimetres)
    {
        // Rounded to whole millimetres. The cast needs a value within the range of short, up to
        // 32767, or it wraps.
        TestBullet.penetration = (short)IntMath.Round(millimetres);
        UpdateBulletInfo();
        ctrl.RefreshHitInfo();
        ShowProtection();
    }

    /// <summary>Shows the test shell's penetration. In pure module mode, that of a kinetic shell is calculated from its mass and speed.</summary>
    private void UpdateBulletInfo()
    {
        BulletData shell = TestBullet;
        // A calculated value is for display and is not written to the shell here, so the shell's
        // own penetration is still there for the other modes.
        bool isCalculated = GameDataManager.IsPureModule && shell.IsDemarrePeneration();
        int millimetres = isCalculated
            ? BulletUtil.GetDemarrePentration(
                1, 0, shell.velocity, shell.caliber, shell.moduleData.mass, shell.moduleData.explosiveMassEqualTNT, shell.GetDemarreConst(), shell.GetPenetrationVsAngleCoff())
            : shell.penetration;
        view.PenetrationSlider.SetQuietly(millimetres);
        // Hidden for a calculated value, which the slider could not change, and while taps fire
        // the test shell.
        view.PenetrationSlider.IsVisible = !isCalculated && !IsModuleReplay;
        view.PenetrationLabel.Text = $"{shell.GetWarheadLocalizedName()} {ShellTexts.WithUnit(millimetres, "mm")}";
    }

    private void OnDistanceChanged(float metres)
    {
        // Stored before the calls below, as the label reads it, and so does the next simulated
        // shot.
        _distance = metres;
        RefreshDistance();
        ctrl.RefreshHitInfo();
        VtrEventManager.DispatchEvent(new InspectShellDistanceChangedEvent { Distance = metres });
    }

    private void RefreshDistance() => view.DistanceLabel.Text = ShellTexts.WithUnit(_distance, "m");

    private void UpdateAmmoRatio(float ratio, VehicleInitSystem vehicle)
    {
        // Sent before the ready rounds are counted, so a load that a listener applies at once is
        // included below.
        VtrEventManager.DispatchEvent(new InspectAmmoCountChangedEvent { Vehicle = vehicle, Ratio = ratio });
        ctrl.RefreshHitInfo();

        int capacity = vehicle.CurMainTankFireParam.AmmoCount;
        // Half of 40 rounds reads 20/40; a ratio of 0.33 with 60 rounds is 19.8 and reads 20/60.
        view.AmmoCountLabel.Text = $" {IntMath.Round(capacity * ratio)}/{capacity}";
        // A vehicle without modules or without an ammunition manager shows 0 ready rounds.
        int ready = vehicle.ModuleManager is { } modules && modules.TryGetAmmoManager(out VehicleModuleAmmoManager? racks)
            ? racks.ammoHolderMap.Values.Sum(static holder => holder.GetCurrentReadyAmmoCount())
            : 0;
        view.ReadyRackCountLabel.Text = $"{ready}";
    }
}
