namespace Vantrel.Core;

// Armour and modules, and the death that broken modules bring.
public abstract partial class BaseInitSystem
{
    /// <summary>The gun or turret that has this guid, or null.</summary>
    public virtual IVehicleModule? GetVehicleModuleByGuid(string guid) => null;

    /// <summary>Wakes the plates and modules of the unit, or puts them to sleep where physics may take short cuts.</summary>
    public void ToggleHitBox(bool enableCollider)
    {
        if (!enableCollider && !GameDataManager.GetIsEnablePhysicsOpts(IsLocalPlayer()))
            return;

        foreach (HitBox plate in GetHitBoxes())
            plate.TogglePhysics(enableCollider);
        ModuleManager?.ToggleModuleCollider(enableCollider);
    }

    protected virtual IReadOnlyList<HitBox> GetHitBoxes() => [];
}
