namespace Vantrel.Core;

// Armour and modules, and the knock-down by damaged modules.
public abstract partial class BaseInitSystem
{
    /// <summary>The gun, turret or engine that has this guid, or null.</summary>
    public virtual IVehicleModule? GetVehicleModuleByGuid(string guid) => null;

    /// <summary>Switches the unit's plates and modules on or off. They are only switched off if the game may save physics work.</summary>
    public void ToggleHitBox(bool enableCollider)
    {
        if (!enableCollider && !GameDataManager.GetIsEnablePhysicsOpts(IsLocalPlayer()))
            return;

        foreach (HitBox plate in GetHitBoxes())
            plate.TogglePhysics(enableCollider);
        ModuleManager?.ToggleModuleCollider(enableCollider);
    }

    /// <summary>Sets the hit points. That is not a hit and does not reveal the unit.</summary>
    [NotForLua]
    public void RestoreHitPoints(int hitPoints)
    {
        GetIdentity()?.RestoreHP(hitPoints);
        basePawn?.hp.Set(hitPoints);
    }

    /// <summary>Called when a shot or a fire has damaged modules. Where only modules count, destroys the unit if it can no longer fight.</summary>
    public void HandleInternalModuleDamageInfo(InternalModuleDamageInfo damageInfo)
    {
        damageInfo.knockdownType = ModuleKnockdownType.none;
        if (ModuleManager is not null && GameDataManager.IsPureModule)
            ResolveKnockdown(damageInfo);
        _onDamagedInternalModule?.Invoke(damageInfo);
    }

    /// <summary>Prepares the death replay, if the player wants one.</summary>
    public void SetDeathReplay(InternalModuleDamageInfo damageInfo)
    {
        if (!CommonDataManager.Instance.GetMiscSetting().isDeathReplay.ToBool())
            return;

        try
        {
            basePawn?.SetDeathReplayInfo(damageInfo);
        }
        catch (Exception e)
        {
            // The shooter already has the kill, so the unit must die even without a death replay.
            GameLog.Error(LogModule.Unknown, "Failed to set death replay info due to", e);
        }
    }

    public virtual IReadOnlyList<HitBox> GetHitBoxes() => [];

    private void ResolveKnockdown(InternalModuleDamageInfo damageInfo)
    {
        if (IsDestroyed || basePawn is { isDestroyed: true })
        {
            damageInfo.knockdownType = ModuleKnockdownType.dead_body;
            return;
        }

        damageInfo.knockdownType = ModuleManager!.GetKnockdownType();
        if (damageInfo.knockdownType == ModuleKnockdownType.none)
            return;

        // Read this before the unit is destroyed, since the player leaves a wreck at once.
        bool isOwn = IsLocalPlayer();
        damageInfo.fireOwner?.DestroyVehicle(this);
        SetDeathReplay(damageInfo);
        basePawn?.OnDeadActionCalled(GetDeadActionType(damageInfo.knockdownType));
        if (isOwn)
            InternalDamageReplayEvent.Raise(damageInfo, isLocalPlayerKnockDown: true);
    }
}
