namespace Vantrel.Core;

public struct VehicleWeaponInputComponentConfig
{
    public VehicleInitSystem? vehicleInitSystem;
}

/// <summary>The triggers of a vehicle. Every vehicle in battle has this component; it works while the local player has bound it.</summary>
public sealed class VehicleWeaponInputComponent : GameComponent<VehicleWeaponInputComponentConfig>, IPawnInputBinding
{
    private bool _isSubFirePulled;

    public bool MainFireHeld => CompatibleInputManager.Instance.isMainGunPressed.Get();
    public bool SubFireHeld => _isSubFirePulled && Keys.MachineGun.IsPressed;

    private static GameControl.GroundActions Keys => InputActionManager.Instance.gameControl.Ground;

    public void BindPlayerInput(PlayerInputBinder binder)
    {
        // A trigger that is held when the player leaves must not fire when the player returns.
        binder.Bind(ResetIntent, ResetIntent);
        binder.BindStarted(Keys.MachineGun, _ => _isSubFirePulled = true);

        // On a shared key, reloading comes last: the gun cannot fire for seconds while its magazine is replaced.
        VehicleComponents parts = Config.vehicleInitSystem!.vehicleComponents;
        binder.BindStarted(Keys.ReloadMaga, _ => parts.ReloadMagazines());
        binder.BindChoice(Keys.NextAmmo, Keys.ReloadMaga, () => parts.mainTankFire?.FindNextBullet() is not null);
        binder.BindChoice(Keys.Hydraulic, Keys.ReloadMaga, () => Config.vehicleInitSystem!.SuspensionModeAction is not null);
    }

    public void ResetIntent() => _isSubFirePulled = false;

    public override void OnRecycled()
    {
        base.OnRecycled();
        ResetIntent();
    }
}
