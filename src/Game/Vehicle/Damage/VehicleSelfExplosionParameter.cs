using CustomAttributes;

namespace Vantrel.Core;

/// <summary>A charge with which a vehicle can blow itself up.</summary>
public sealed class VehicleSelfExplosionParameter
{
    public SelfExplodeBullet? explosionData;

    /// <summary>Whether the charge explodes when the vehicle is destroyed.</summary>
    public bool canTriggerOnExplode;
}

/// <summary>A charge with which a vehicle can blow itself up, and its path in the model.</summary>
public sealed class VehicleSelfExplosionTextParameter
{
    [SceneNodePick] public string explosionPath = "";
    public VehicleSelfExplosionParameter explosionParam = new();
}
