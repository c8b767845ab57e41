/*
 * Finds the main player's aircraft and hosts the components that display and control it.
 * OnActivate stores the init system and the pawn first and adds the components afterwards, since
 * they read both through the properties of FlightUIComponent. That base class also gives them the
 * shared view, whose fields are tied to the template by their At paths, and the helpers BindValue
 * and OnClick for following a value and for passing clicks to the pilot.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>HUD of the aircraft that the player flies. Each component manages a few elements of the shared template.</summary>
public sealed class FlightUICtrl : CanvasGameComponent
{
    public FlightInitSystem? flightInitSystem { get; set; }
    public BattleFlightPawn? flightPawn { get; set; }

    /// <summary>
    /// Null while ViewResource is unset or of another type. The components use the result
    /// unchecked, so they must not touch the view before it is loaded.
    /// </summary>
    public FlightUISystem_UIViewResource? GetView() => ViewResource as FlightUISystem_UIViewResource;

    public override string GetLoadPath() => "flightuisystem.ui";
    public override int GetUIOrder() => 2;
    public override Type GetViewType() => typeof(FlightUISystem_UIViewResource);
    public override UiBand GetPanelSettings() => UiBand.Vehicle;

    public override void OnActivate()
    {
        // Both casts give null if the main player is not flying an aircraft. The components rely
        // on them without a check, so the player's aircraft must be in place before this screen
        // opens.
        flightInitSystem = BaseInitSystem.MainPlayer as FlightInitSystem;
        flightPawn = flightInitSystem?.flightComponents.BasePawn as BattleFlightPawn;
        AddChild<FlightUIFlightDataComponent>();
        AddChild<FlightUIHPComponent>();
        AddChild<FlightUIStatsComponent>();
        AddChild<FlightUIWeaponComponent>();
        AddChild<FlightUIControlComponent>();
        AddChild<FlightUIFireComponent>();
        AddChild<FlightUIAimComponent>();
        AddChild<FlightUIFollowBulletUIComponent>();
    }
}

/// <summary>Part of the aircraft HUD. Need not unsubscribe from the HUD's elements, which are destroyed at the same time.</summary>
public abstract class FlightUIComponent : CanvasChildComponent
{
    protected static bool IsMobile => InputActionManager.IsTouchScreen();
    protected FlightUICtrl ctrl => (FlightUICtrl)RootUI;
    protected FlightUISystem_UIViewResource view => ctrl.GetView()!;
    protected BattleFlightPawn FlightPawn => ctrl.flightPawn!;
    protected FlightInitSystem FlightSystem => ctrl.flightInitSystem!;
    protected FlightComponents FlightComponents => FlightSystem.flightComponents;
    /// <summary>
    /// Null when something other than a FlightPlayerBehavior drives the pawn, so callers have to
    /// test it. It is looked up at each use and therefore follows a change of behaviour.
    /// </summary>
    protected FlightPlayerBehavior? Pilot => FlightPawn.Behavior as FlightPlayerBehavior;

    /// <summary>Shows a value as it is now, and whenever it changes.</summary>
    protected void BindValue<T>(PropValue<T> value, Action<T> show)
    {
        // Subscribes for later changes and then shows the current value directly, so the element
        // does not wait for the first change.
        Listen(value, (_, now) => show(now));
        show(value.Get());
    }

    /// <summary>
    /// Looks up the pilot at the click, not when subscribing, and ignores the click if there is
    /// none. Bind a button only once: a second call adds a second handler, and a toggle would then
    /// undo itself.
    /// </summary>
    protected void OnClick(Button button, Action<FlightPlayerBehavior> action) => button.Click += (_, _) =>
    {
        if (Pilot is { } pilot)
            action(pilot);
    };
}

/// <summary>
/// Elements of the one template that the HUD components share. The paths must match the names and
/// nesting in the template, so rename in both places. The null! only quiets the compiler and gives
/// a field no element.
/// </summary>
public sealed class FlightUISystem_UIViewResource : UIViewResource
{
    /// <summary>
    /// Prefixes build on each other: Touch + "#btn_Zoom" gives
    /// "PixelMatch/#obj_MobileBar/#btn_Zoom".
    /// </summary>
    private const string All = "PixelMatch/", Touch = All + "#obj_MobileBar/", Data = All + "AirData/";

    // Markers in the world.
    [At(All + "#obj_MouseAim")] public Control mouseAim = null!;
    [At(All + "#obj_RocketCircle")] public Control rocketCircle = null!;
    /// <summary>
    /// Cloned into its own parent by FlightUIAimComponent, once for each weapon with a fire circle.
    /// </summary>
    [At(All + "#obj_MachineGunCircle")] public TemplateSlot machineGunCircle = null!;

    // Figures, and the buttons of every device.
    [At(Data + "IAS/#txt_IasValue")] public TextBlock iasValue = null!;
    [At(Data + "ALT/#txt_Alt")] public TextBlock alt = null!;
    /// <summary>
    /// Switched by opacity together with altDeltaDown. Neither changes while the altitude is
    /// steady, so the last direction stays lit.
    /// </summary>
    [At(Data + "ALT/#obj_AltDeltaUp")] public Control altDeltaUp = null!;
    [At(Data + "ALT/#obj_AltDeltaDown")] public Control altDeltaDown = null!;
    [At(Data + "THR/#txt_Thr")] public TextBlock thr = null!;
    [At(Data + "#obj_WeaponTemplate")] public TemplateSlot weaponTemplate = null!;
    [At(Data + "DamageTool/Data/#txt_Damage")] public TextBlock damage = null!;
    [At(Data + "DamageTool/Data/#txt_DestroyCount")] public TextBlock destroyCount = null!;
    [At(Data + "#btn_ThermalVision")] public Button thermalVision = null!;
    [At(Data + "#btn_ThermalVision/#txt_ThermalVisionShortKey")] public TextBlock thermalVisionShortKey = null!;
    [At(Data + "#btn_FireLock")] public Button fireLock = null!;
    [At(Data + "#btn_FireLock/#txt_FireLockShortKey")] public TextBlock fireLockShortKey = null!;
    [At(All + "#slider_HealthBar")] public Control healthBar = null!;
    /// <summary>
    /// Takes a fraction, not hit points: 150 of 200 gives 0.75.
    /// </summary>
    [At(All + "#slider_HealthBar/Fill")] public Bar healthFill = null!;
    [At(All + "#slider_HealthBar/#txt_Health")] public TextBlock health = null!;
    [At(All + "#btn_FollowBullet")] public Button followBullet = null!;
    [At(All + "#btn_FollowBullet/#txt_FollowBulletShortKey")] public TextBlock followBulletShortKey = null!;

    // Touch controls.
    [At(All + "#obj_MobileBar")] public Control mobileBar = null!;
    /// <summary>
    /// Works both ways: dragging it sets the throttle input, and FlightUIControlComponent writes
    /// the input back to it on each update unless the player is holding it.
    /// </summary>
    [At(Touch + "#slider_Throttle")] public CustomSlider throttle = null!;
    [At(Touch + "Panel/#btn_Hover")] public Button hover = null!;
    [At(Touch + "Panel/#btn_Ignition")] public Button ignition = null!;
    [At(Touch + "Panel/#btn_Gear")] public Button gear = null!;
    [At(Touch + "Panel/#btn_Flap")] public Button flap = null!;
    [At(Touch + "Panel/#btn_Calibrate")] public Button calibrate = null!;
    [At(Touch + "#btn_Zoom")] public Button zoom = null!;
    [At(Touch + "#obj_MainFire")] public PressUIController mainFire = null!;
    /// <summary>
    /// Read through a pulse, as is rocket: holding the button releases at most one every 0.25 s,
    /// whereas mainFire passes on its held state.
    /// </summary>
    [At(Touch + "#obj_Bomb")] public PressUIController bomb = null!;
    [At(Touch + "#obj_Rocket")] public PressUIController rocket = null!;
    [At(Touch + "#btn_TurretLock")] public Button turretLock = null!;
    /// <summary>
    /// Refreshed only at setup and after a click on turretLock, from the pilot's IsAimLocked.
    /// </summary>
    [At(Touch + "#btn_TurretLock/#obj_TurretLockActive")] public Control turretLockActive = null!;
    [At(Touch + "#obj_TurnLeft")] public PressUIController turnLeft = null!;
    [At(Touch + "#obj_TurnRight")] public PressUIController turnRight = null!;
    [At(Touch + "#obj_Joystick")] public Joystick joystick = null!;
}
