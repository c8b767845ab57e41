namespace Vantrel.Core;

public struct VehicleWeaponInputComponentConfig
{
    public VehicleInitSystem? vehicleInitSystem;
}

/// <summary>The triggers of a vehicle. Every vehicle has them; they do something while the local player has bound them.</summary>
public sealed class VehicleWeaponInputComponent : GameComponent<VehicleWeaponInputComponentConfig>, IPawnInputBinding
{
    public bool MainFireHeld => CompatibleInputManager.Instance.isMainGunPressed.Get();
    public bool SubFireHeld { get; private set; }

    public void BindPlayerInput(PlayerInputBinder binder)
    {
        GameControl.GroundActions keys = InputActionManager.Instance.gameControl.Ground;

        // A trigger that is held when the player leaves must not fire when they come back.
        binder.Bind(ResetIntent, ResetIntent);
        binder.BindStarted(keys.MachineGun, _ => SubFireHeld = true);
        binder.BindCanceled(keys.MachineGun, _ => SubFireHeld = false);
        binder.BindStarted(keys.ReloadMaga, _ => (Config.vehicleInitSystem!.vehicleComponents.mainTankFire?.ReloadPlugin as MagazineReloadPlugin)?.ReloadMag());
    }

    public void ResetIntent() => SubFireHeld = false;

    public override void OnRecycled()
    {
        base.OnRecycled();
        ResetIntent();
    }
}
