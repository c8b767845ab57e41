namespace Vantrel.Core;

public struct VehicleModuleManagerConfig
{
    public BaseInitSystem? Vehicle;
}

/// <summary>The modules and crew of a unit: what breaks, what that does to the unit, and who repairs it.</summary>
public sealed partial class VehicleModuleManager : GameComponent<VehicleModuleManagerConfig>
{
    /// <summary>A unit starts with so many and can hold no more.</summary>
    public const int MaxRepairKitCount = 3;

    public readonly PropValue<int> RepairKitCount = new(MaxRepairKitCount);

    /// <summary>A module's place here is its id in messages, replays and commands.</summary>
    public readonly List<InternalModule> InternalModules = [];

    /// <summary>Whether shells can meet the modules. The local player's are always awake.</summary>
    public void ToggleModuleCollider(bool enableCollider)
    {
        if (!enableCollider && !GameDataManager.GetIsEnablePhysicsOpts(Config.Vehicle!.IsLocalPlayer()))
            return;

        foreach (InternalModule module in InternalModules)
            module.TogglePhysics(enableCollider);
    }
}
