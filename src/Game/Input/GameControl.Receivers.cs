/*
 * Declares the contracts through which an object receives the input of a whole action map.
 * InputActionGroup.AddCallbacks lists an interface's methods by reflection, drops the first two
 * characters of each name and looks up the rest in the map, so these names work as data. It binds
 * the same method to the action's started, performed and cancelled events, and the implementer has
 * to tell them apart by the context. The group classes of GameControl pair each interface with its
 * map; a receiver stays bound until RemoveCallbacks or SetCallbacks takes it out.
 */
namespace Vantrel.Core;

// One interface for each action map, with a method for each of its actions.
public sealed partial class GameControl
{
    /// <summary>
    /// AddCallbacks makes a delegate from each method, so each must return void and take one
    /// InputActionContext; CreateDelegate throws for a signature that does not fit.
    /// </summary>
    public interface IAviationActions
    {
        void OnThrottle(InputActionContext context);
        /// <summary>
        /// IGroundActions declares the same method. A class that implements both interfaces with
        /// one public method gets the input of both maps there; explicit implementations keep them
        /// apart.
        /// </summary>
        void OnCameraMove(InputActionContext context);
        void OnRoll(InputActionContext context);
        void OnPitch(InputActionContext context);
        void OnYaw(InputActionContext context);
        void OnGearWheel(InputActionContext context);
        void OnGearWheelBrake(InputActionContext context);
        void OnMainFire(InputActionContext context);
        void OnBombFire(InputActionContext context);
        void OnRocketFire(InputActionContext context);
        void OnCameraRestore(InputActionContext context);
        void OnIgnition(InputActionContext context);
        void OnFlap(InputActionContext context);
        void OnLockDirection(InputActionContext context);
        void OnZoom(InputActionContext context);
        void OnHover(InputActionContext context);
        void OnFreeOrbit(InputActionContext context);
        void OnThermalVision(InputActionContext context);
        void OnFireTarget(InputActionContext context);
        void OnXRay(InputActionContext context);
    }

    /// <summary>
    /// A new method here needs an action of the matching name in the Ground map. AddCallbacks looks
    /// up all the methods of the interface, so a single one without an action stops the
    /// registration of the receiver part way.
    /// </summary>
    public interface IGroundActions
    {
        void OnMove(InputActionContext context);
        void OnMainGunFire(InputActionContext context);
        void OnMachineGun(InputActionContext context);
        void OnGear(InputActionContext context);
        void OnToggleFireCross(InputActionContext context);
        void OnCameraMove(InputActionContext context);
        void OnGunElevation(InputActionContext context);
        void OnGunElevationReset(InputActionContext context);
        void OnReloadMaga(InputActionContext context);
        void OnZoom(InputActionContext context);
        void OnLockTargetWithAssistance(InputActionContext context);
        void OnXRay(InputActionContext context);
        void OnRepairKit(InputActionContext context);
        void OnMedKit(InputActionContext context);
        void OnMainFireToggle(InputActionContext context);
        void OnLockTurret(InputActionContext context);
        void OnAbandonVehicle(InputActionContext context);
        void OnFireTarget(InputActionContext context);
        void OnAutoChangeFireAngle(InputActionContext context);
        void OnNextAmmo(InputActionContext context);
        void OnNextZoom(InputActionContext context);
        void OnHandBrake(InputActionContext context);
        void OnNitrogen(InputActionContext context);
        void OnThermalVision(InputActionContext context);
        void OnToggleCamera(InputActionContext context);
        void OnHydraulic(InputActionContext context);
        void OnGodEye(InputActionContext context);
        void OnToggleCameraZoomType(InputActionContext context);
        void OnSmoke(InputActionContext context);
        void OnFireExtinguisher(InputActionContext context);
        void OnHydraulicMove(InputActionContext context);
        void OnFollowBullet(InputActionContext context);
        /// <summary>
        /// The prefix is cut by length, not searched for, so "OnAction" becomes "Action".
        /// </summary>
        void OnAction(InputActionContext context);
        void OnReleaseMainSkill(InputActionContext context);
        void OnToggleBeam(InputActionContext context);
        void OnToggleLeftBlinker(InputActionContext context);
        void OnToggleRightBlinker(InputActionContext context);
    }

    /// <summary>
    /// The order of the methods has no effect on the bindings, because each is matched by name.
    /// </summary>
    public interface IArmyActions
    {
        void OnWeaponFire(InputActionContext context);
        void OnWeaponAim(InputActionContext context);
        void OnFPCameraMove(InputActionContext context);
        void OnMove(InputActionContext context);
        void OnJump(InputActionContext context);
        void OnReload(InputActionContext context);
        void OnSwitchWeapon(InputActionContext context);
        void OnSprint(InputActionContext context);
        void OnCrouch(InputActionContext context);
        void OnXRay(InputActionContext context);
    }

    /// <summary>
    /// With no methods to list, AddCallbacks records a receiver of this type but binds nothing to
    /// it.
    /// </summary>
    public interface IFleetActions;

    public interface IVehicleBaseActions
    {
        void OnUnlockMouse(InputActionContext context);
        void OnSelectFirst(InputActionContext context);
        void OnSelectSecond(InputActionContext context);
        void OnSelectThird(InputActionContext context);
        /// <summary>
        /// The spelling "Forth" is part of the lookup and must be the same as in the action map.
        /// </summary>
        void OnSelectForth(InputActionContext context);
        void OnSelectFifth(InputActionContext context);
        void OnSelectSixth(InputActionContext context);
        void OnSelectSeventh(InputActionContext context);
        void OnSelectEighth(InputActionContext context);
        void OnSelectNinth(InputActionContext context);
        void OnCameraScroll(InputActionContext context);
        void OnTacticAction(InputActionContext context);
        /// <summary>
        /// What remains after the cut, "F3", is the name of an action. The control that triggers it
        /// comes from its binding, which a player can change.
        /// </summary>
        void OnF3(InputActionContext context);
        void OnF4(InputActionContext context);
        void OnF5(InputActionContext context);
        void OnF6(InputActionContext context);
        void OnF7(InputActionContext context);
        void OnF8(InputActionContext context);
        void OnF9(InputActionContext context);
        void OnOpenMiniMap(InputActionContext context);
    }

    public interface IFreeCameraActions
    {
        void OnMove(InputActionContext context);
        void OnChangeHeight(InputActionContext context);
    }

    /// <summary>
    /// Each group keeps its own receivers. An object that also handles a vehicle's map must be
    /// added to both groups, and removed from both.
    /// </summary>
    public interface IRadarActions
    {
        void OnRadarToggle(InputActionContext context);
        void OnRadarSwitchMode(InputActionContext context);
        void OnRadarSwitchSignal(InputActionContext context);
        void OnRadarLock(InputActionContext context);
        void OnRadarSelectTarget(InputActionContext context);
        void OnRadarCycleRange(InputActionContext context);
        void OnRadarACM(InputActionContext context);
        void OnChaffDeploy(InputActionContext context);
    }
}
