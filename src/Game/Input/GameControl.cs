/*
 * Gives the game typed access to actions that a description text defines. The constructor wraps
 * each parsed map in a group, then gives each map a test that decides whether it accepts a press.
 * A group looks up its actions once and keeps them as properties for code that needs a single
 * action, while its inherited AddCallbacks routes the whole map to a receiver. InputActionManager
 * creates the set and enables or disables it as a whole, as owners come and go. A new action needs
 * its name in the text, in a property and, for receivers, in an interface method.
 */
namespace Vantrel.Core;

/// <summary>
/// Actions for vehicles, aircraft, soldiers, the free camera and radar. Players can change their bindings.
/// While the battle menu is open, units ignore presses: a player who selects a button there must not fire
/// smoke or leave the vehicle. A stick that moves a gamepad's cursor does not steer.
/// </summary>
public sealed partial class GameControl : InputActionSet
{
    /// <summary>
    /// The base constructor parses Description before this body runs, so the maps exist when Map
    /// asks for them. If the text lacks one of the names, Map throws and no set is created.
    /// </summary>
    public GameControl() : base(Description)
    {
        Aviation = new AviationActions(Map("Aviation"));
        Ground = new GroundActions(Map("Ground"));
        Army = new ArmyActions(Map("Army"));
        // The description must contain a Fleet map even though its group reads no action from it,
        // because Map throws for an absent one.
        Fleet = new FleetActions(Map("Fleet"));
        VehicleBase = new VehicleBaseActions(Map("VehicleBase"));
        FreeCamera = new FreeCameraActions(Map("FreeCamera"));
        Radar = new RadarActions(Map("Radar"));
        // This loop must come after the assignments: it calls FreeCamera.Get(), which would fail
        // on null before that group exists.
        foreach (InputActionMap map in asset.Maps)
        {
            // The free camera's actions also accept a stick that moves the cursor: editors always show the cursor. The actions ignore
            // presses while a dialog covers the editor.
            bool isFlight = map == FreeCamera.Get();
            // isFlight is true for the FreeCamera map only; Aviation takes the other branch. It is
            // declared inside the loop, so each lambda keeps the value for its own map, while the
            // menu, dialog and cursor are read anew at each call. Take Ground with the menu
            // closed: a stick that moves the cursor gives true && false, so the press is refused,
            // and another control gives true && true. With the menu open, the first operand is
            // already false and the cursor is not asked. The free camera tests neither of these.
            map.TakesPress = pressed => isFlight ? !EditorDialog.IsEditorCovered : !GameModeMenuXmlComponent.IsMenuOpen && !VirtualCursorComponent.IsMovedBy(pressed);
        }
    }

    /// <summary>
    /// The groups are set in the constructor because a property initialiser cannot call the
    /// instance method Map. They have no setter, so a caller may hold on to a group as long as it
    /// uses the same set.
    /// </summary>
    public AviationActions Aviation { get; }
    public GroundActions Ground { get; }
    public ArmyActions Army { get; }
    public FleetActions Fleet { get; }
    public VehicleBaseActions VehicleBase { get; }
    public FreeCameraActions FreeCamera { get; }
    public RadarActions Radar { get; }

    /// <summary>Actions for aircraft and their cameras.</summary>
    public sealed class AviationActions(InputActionMap map) : InputActionGroup<IAviationActions>(map)
    {
        /// <summary>
        /// These lookups run once, while the group is constructed, so a wrong name shows up at
        /// creation and not at the first press. AddCallbacks does not read the properties; it
        /// searches the map again by the interface's method names.
        /// </summary>
        public InputAction Throttle { get; } = map["Throttle"];
        public InputAction CameraMove { get; } = map["CameraMove"];
        public InputAction Roll { get; } = map["Roll"];
        public InputAction Pitch { get; } = map["Pitch"];
        public InputAction Yaw { get; } = map["Yaw"];
        public InputAction GearWheel { get; } = map["GearWheel"];
        public InputAction GearWheelBrake { get; } = map["GearWheelBrake"];
        public InputAction MainFire { get; } = map["MainFire"];
        public InputAction BombFire { get; } = map["BombFire"];
        public InputAction RocketFire { get; } = map["RocketFire"];
        public InputAction CameraRestore { get; } = map["CameraRestore"];
        public InputAction Ignition { get; } = map["Ignition"];
        public InputAction Flap { get; } = map["Flap"];
        public InputAction LockDirection { get; } = map["LockDirection"];
        public InputAction Zoom { get; } = map["Zoom"];
        public InputAction Hover { get; } = map["Hover"];
        public InputAction FreeOrbit { get; } = map["FreeOrbit"];
        public InputAction ThermalVision { get; } = map["ThermalVision"];
        public InputAction FireTarget { get; } = map["FireTarget"];
        public InputAction XRay { get; } = map["XRay"];
    }

    /// <summary>Actions for ground vehicles and ships, and their cameras.</summary>
    public sealed class GroundActions(InputActionMap map) : InputActionGroup<IGroundActions>(map)
    {
        /// <summary>
        /// Army and FreeCamera also have a "Move". Each group searches only the map it was given,
        /// so the same string yields a separate action in each, subject to the press test of its
        /// own map.
        /// </summary>
        public InputAction Move { get; } = map["Move"];
        public InputAction MainGunFire { get; } = map["MainGunFire"];
        public InputAction MachineGun { get; } = map["MachineGun"];
        public InputAction Gear { get; } = map["Gear"];
        public InputAction ToggleFireCross { get; } = map["ToggleFireCross"];
        public InputAction CameraMove { get; } = map["CameraMove"];
        public InputAction GunElevation { get; } = map["GunElevation"];
        public InputAction GunElevationReset { get; } = map["GunElevationReset"];
        public InputAction ReloadMaga { get; } = map["ReloadMaga"];
        public InputAction Zoom { get; } = map["Zoom"];
        public InputAction LockTargetWithAssistance { get; } = map["LockTargetWithAssistance"];
        public InputAction XRay { get; } = map["XRay"];
        public InputAction RepairKit { get; } = map["RepairKit"];
        public InputAction MedKit { get; } = map["MedKit"];
        public InputAction MainFireToggle { get; } = map["MainFireToggle"];
        public InputAction LockTurret { get; } = map["LockTurret"];
        public InputAction AbandonVehicle { get; } = map["AbandonVehicle"];
        public InputAction FireTarget { get; } = map["FireTarget"];
        public InputAction AutoChangeFireAngle { get; } = map["AutoChangeFireAngle"];
        public InputAction NextAmmo { get; } = map["NextAmmo"];
        public InputAction NextZoom { get; } = map["NextZoom"];
        public InputAction HandBrake { get; } = map["HandBrake"];
        public InputAction Nitrogen { get; } = map["Nitrogen"];
        public InputAction ThermalVision { get; } = map["ThermalVision"];
        public InputAction ToggleCamera { get; } = map["ToggleCamera"];
        public InputAction Hydraulic { get; } = map["Hydraulic"];
        public InputAction GodEye { get; } = map["GodEye"];
        public InputAction ToggleCameraZoomType { get; } = map["ToggleCameraZoomType"];
        public InputAction Smoke { get; } = map["Smoke"];
        public InputAction FireExtinguisher { get; } = map["FireExtinguisher"];
        public InputAction HydraulicMove { get; } = map["HydraulicMove"];
        public InputAction FollowBullet { get; } = map["FollowBullet"];
        public InputAction Action { get; } = map["Action"];
        public InputAction ReleaseMainSkill { get; } = map["ReleaseMainSkill"];
        public InputAction ToggleBeam { get; } = map["ToggleBeam"];
        public InputAction ToggleLeftBlinker { get; } = map["ToggleLeftBlinker"];
        /// <summary>
        /// A property without a method in IGroundActions still serves code that subscribes to it
        /// directly, but AddCallbacks would not pass its action to receivers.
        /// </summary>
        public InputAction ToggleRightBlinker { get; } = map["ToggleRightBlinker"];
    }

    /// <summary>Actions for soldiers.</summary>
    public sealed class ArmyActions(InputActionMap map) : InputActionGroup<IArmyActions>(map)
    {
        /// <summary>
        /// Only the initialisers and the base call use the map parameter, so this class stores no
        /// copy of it. Other code reaches the map through Get().
        /// </summary>
        public InputAction WeaponFire { get; } = map["WeaponFire"];
        public InputAction WeaponAim { get; } = map["WeaponAim"];
        public InputAction FPCameraMove { get; } = map["FPCameraMove"];
        public InputAction Move { get; } = map["Move"];
        public InputAction Jump { get; } = map["Jump"];
        public InputAction Reload { get; } = map["Reload"];
        public InputAction SwitchWeapon { get; } = map["SwitchWeapon"];
        public InputAction Sprint { get; } = map["Sprint"];
        public InputAction Crouch { get; } = map["Crouch"];
        public InputAction XRay { get; } = map["XRay"];
    }

    /// <summary>Ships have no controls of their own yet.</summary>
    public sealed class FleetActions(InputActionMap map) : InputActionGroup<IFleetActions>(map);

    /// <summary>General actions, such as selection by number, function keys and the free cursor.</summary>
    public sealed class VehicleBaseActions(InputActionMap map) : InputActionGroup<IVehicleBaseActions>(map)
    {
        /// <summary>
        /// This map has the same press test as the vehicles' maps, so number selection and function
        /// keys are refused too while the battle menu is open. An action made by
        /// InputActionManager.AddInputButton belongs to no map of this set and does not get that
        /// test.
        /// </summary>
        public InputAction UnlockMouse { get; } = map["UnlockMouse"];
        public InputAction SelectFirst { get; } = map["SelectFirst"];
        public InputAction SelectSecond { get; } = map["SelectSecond"];
        public InputAction SelectThird { get; } = map["SelectThird"];
        /// <summary>
        /// Only the string takes part in the lookup. Changing it alone makes construction throw,
        /// whereas the property can be renamed together with the code that uses it.
        /// </summary>
        public InputAction SelectForth { get; } = map["SelectForth"];
        public InputAction SelectFifth { get; } = map["SelectFifth"];
        public InputAction SelectSixth { get; } = map["SelectSixth"];
        public InputAction SelectSeventh { get; } = map["SelectSeventh"];
        public InputAction SelectEighth { get; } = map["SelectEighth"];
        public InputAction SelectNinth { get; } = map["SelectNinth"];
        public InputAction CameraScroll { get; } = map["CameraScroll"];
        public InputAction TacticAction { get; } = map["TacticAction"];
        public InputAction F3 { get; } = map["F3"];
        public InputAction F4 { get; } = map["F4"];
        public InputAction F5 { get; } = map["F5"];
        public InputAction F6 { get; } = map["F6"];
        public InputAction F7 { get; } = map["F7"];
        public InputAction F8 { get; } = map["F8"];
        public InputAction F9 { get; } = map["F9"];
        public InputAction OpenMiniMap { get; } = map["OpenMiniMap"];
    }

    /// <summary>Actions for the free camera, and for the commander's camera.</summary>
    public sealed class FreeCameraActions(InputActionMap map) : InputActionGroup<IFreeCameraActions>(map)
    {
        /// <summary>
        /// These actions still accept presses while the battle menu is open; they stop when
        /// EditorDialog.IsEditorCovered is true.
        /// </summary>
        public InputAction Move { get; } = map["Move"];
        public InputAction ChangeHeight { get; } = map["ChangeHeight"];
    }

    /// <summary>Actions for radar and chaff.</summary>
    public sealed class RadarActions(InputActionMap map) : InputActionGroup<IRadarActions>(map)
    {
        /// <summary>
        /// RemoveCallbacks unbinds only what AddCallbacks has bound. Code that subscribes to an
        /// event of one of these actions directly must remove its own handler.
        /// </summary>
        public InputAction RadarToggle { get; } = map["RadarToggle"];
        public InputAction RadarSwitchMode { get; } = map["RadarSwitchMode"];
        public InputAction RadarSwitchSignal { get; } = map["RadarSwitchSignal"];
        public InputAction RadarLock { get; } = map["RadarLock"];
        public InputAction RadarSelectTarget { get; } = map["RadarSelectTarget"];
        public InputAction RadarCycleRange { get; } = map["RadarCycleRange"];
        public InputAction RadarACM { get; } = map["RadarACM"];
        public InputAction ChaffDeploy { get; } = map["ChaffDeploy"];
    }
}
