using CustomAttributes;

namespace Vantrel.Core;

/// <summary>A gun that several vehicles share.</summary>
[StoredName("SharedGunData")]
public sealed class SharedGunData : ToolBarScriptableObject
{
    public TankFireParameter tankFireParameter = new();
}

/// <summary>A turret that several vehicles share.</summary>
[StoredName("SharedTurretData")]
public sealed class SharedTurretData : ToolBarScriptableObject
{
    public TurretParameter turretParameter = new();
}

/// <summary>An additional turret with its gun.</summary>
public sealed class FireSystemData : ITankFireParamProvider, ITurretParamProvider
{
    public bool isTurretWrapper = true;

    /// <summary>Paths in the model.</summary>
    [SceneNodePick] public string turretPath = "";
    [SceneNodePick(isFullPath: false)] public string gunPath = "";
    [SceneNodePick(isFullPath: false)] public string dymPath = "";
    public Vector3 gunFollowerOffSet;
    public Vector3 turretFollowerOffSet;
    public SharedTurretData? sharedTurretData;
    public TurretParameter turretParameter = new();
    public float ffPointOffSet;
    public float effectStartOffSet;
    public SharedGunData? sharedGunData;
    public TankFireParameter tankFireParameter = new();

    public bool noSharedGunData => sharedGunData is null;
    public bool noSharedTurretData => sharedTurretData is null;

    public TankFireParameter GetTankFireParam() => (sharedGunData?.tankFireParameter ?? tankFireParameter).Clone();

    public TurretParameter GetTurretParam() => (sharedTurretData?.turretParameter ?? turretParameter).Clone();
}

/// <summary>A group of additional guns and turrets that share their parameters.</summary>
public sealed class SimpleVehicleFireSystemParameter : ITankFireParamProvider, ITurretParamProvider
{
    public string comment = "";
    public SharedGunData? sharedGunData;
    public TankFireParameter tankFireParameter = new();
    public SharedTurretData? sharedTurretData;
    public TurretParameter turretParameter = new();

    /// <summary>The muzzles, each of which is a gun of its own.</summary>
    public List<SimpleFirePoint> simpleFirePoints = [];
    public List<SimpleTurret> simpleTurrets = [];

    public bool noSharedGunData => sharedGunData is null;
    public bool noSharedTurretData => sharedTurretData is null;

    public TankFireParameter GetTankFireParam() => (sharedGunData?.tankFireParameter ?? tankFireParameter).Clone();

    public TurretParameter GetTurretParam() => (sharedTurretData?.turretParameter ?? turretParameter).Clone();

    /// <summary>The paths of a muzzle in the model.</summary>
    public sealed class SimpleFirePoint
    {
        [SceneNodeCreate("FFPoint")] public string ffPointPath = "";
        [SceneNodeCreate("FireEffectPoint")] public string fireEffectPointPath = "";
        [SceneNodePick] public string fireDymPath = "";
    }

    public sealed class SimpleTurret
    {
        [SceneNodePick] public string turretPath = "";
        [SceneNodePick(isFullPath: false)] public string gunPath = "";
        [SceneNodePick(isFullPath: false)] public string dymPath = "";
    }
}

/// <summary>An additional barrel of a gun. The gun is identified by the GUID of its module.</summary>
public sealed class TankFireTransformParameter
{
    public string connectedGunGuid = "";
    [SceneNodeCreate("FFPoint")] public string ffPointPath = "";
    [SceneNodeCreate("FireEffectPoint")] public string fireEffectPointPath = "";
    [SceneNodePick] public string fireDymPath = "";
}
