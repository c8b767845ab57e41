using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>The modules of a vehicle, within a faint copy of its armour.</summary>
public sealed class VehicleModuleDisplayManager : BaseModuleDisplayManager
{
    public override void Init(BaseInitSystem vehicle)
    {
        base.Init(vehicle);
        Transform[] outlinedRoots = vehicle is VehicleInitSystem { referenceManager: { } parts } ? [.. TurretsAndGunsOf(parts).OfType<Transform>()] : [];
        var faint = new Color(1, 1, 1, CommonDataManager.Instance.GetMiscSetting().hitBoxTransparency);
        foreach (HitBox plate in vehicle.GetHitBoxes())
        {
            if (AddProxy(plate.Object, module: null, outlinedRoots.Any(plate.Transform.IsBelow)) is not { } proxy)
                continue;

            proxy.Material = DamageReplayAssetManager.Instance.hitBoxXRayMat;
            proxy.Overrides.Set(BaseColor, faint);
        }
    }

    private static IEnumerable<Transform?> TurretsAndGunsOf(VehicleComponentsReferenceManager parts) =>
    [
        parts.TurretSceneNode?.Transform, parts.GunSceneNode?.Transform, parts.GunDymSceneNode?.Transform,
        .. parts.mutiTurretTrans.SelectMany(static further => new[] { further.turret, further.gun, further.dym })
    ];
}
