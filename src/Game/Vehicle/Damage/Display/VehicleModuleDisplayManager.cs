/*
 * Adds a faint proxy for each armour plate that has a renderer to the module proxies of the base
 * class. Init builds the plates and tints them, and closing the settings tints them again.
 */
using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>Proxies of a unit's modules, within a faint copy of its armour.</summary>
public sealed class VehicleModuleDisplayManager : BaseModuleDisplayManager
{
    private readonly List<MeshRenderer> _plates = [];

    public override void Init(BaseInitSystem vehicle)
    {
        base.Init(vehicle);
        // Stays empty for other kinds of unit, so none of their plates counts as outlined.
        Transform[] outlinedRoots = vehicle is VehicleInitSystem { referenceManager: { } parts } ? [.. TurretsAndGunsOf(parts).OfType<Transform>()] : [];
        foreach (HitBox plate in vehicle.GetHitBoxes())
        {
            // A null module marks the entry as a plate, which TopModuleRTPainter draws as shell.
            if (AddProxy(plate.Object, module: null, outlinedRoots.Any(plate.Transform.IsBelow)) is not { } proxy)
                continue;

            proxy.Material = DamageReplayAssetManager.Instance.hitBoxXRayMat;
            _plates.Add(proxy);
        }

        ReadSettings();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(CommonDataManager.SettingCallbacks.OnSettingsClosed, ReadSettings);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        // The base class has released these renderers to the pool on deactivation, so a later tint
        // must not reach them.
        _plates.Clear();
    }

    private void ReadSettings()
    {
        var faint = new Color(1, 1, 1, CommonDataManager.Instance.GetMiscSetting().hitBoxTransparency);
        // DrawVersion stays as it is, since the picture is drawn with a material of its own.
        _plates.ForEach(plate => plate.Overrides.Set(BaseColor, faint));
    }

    private static IEnumerable<Transform?> TurretsAndGunsOf(VehicleComponentsReferenceManager parts) =>
    [
        parts.TurretSceneNode?.Transform, parts.GunSceneNode?.Transform, parts.GunDymSceneNode?.Transform,
        .. parts.mutiTurretTrans.SelectMany(static further => new[] { further.turret, further.gun, further.dym })
    ];
}
