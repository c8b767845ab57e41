namespace Vantrel.Core;

/// <summary>
/// What the 32 layers of the scene are for. Maps, models and packages hold these numbers, so they never change.
/// </summary>
public static class SceneLayers
{
    public const int DefaultLayer = 0;

    /// <summary>The triggers of smoke clouds, which no search asks for.</summary>
    public const int SmokeLayer = 2;

    /// <summary>Those of fences and barns need the same: only the bodies of vehicles touch them.</summary>
    public const int CollapseTriggerLayer = SmokeLayer;

    /// <summary>The surface of lakes and the sea.</summary>
    public const int WaterLayer = 4;

    public const int TerrainLayer = 10;

    /// <summary>Armour plates.</summary>
    public const int HitBoxLayer = 12;

    /// <summary>Plates around wheels and tracks.</summary>
    public const int WheelHitBoxLayer = 13;

    /// <summary>What armour protects: engine, racks, crew.</summary>
    public const int InternalHitBoxLayer = 14;

    /// <summary>The x-ray pictures of damage replays and of the armour inspector.</summary>
    public const int InternalReplay = 15;

    /// <summary>Buildings and whatever else stands firmly on a map.</summary>
    public const int BuildingLayer = 16;

    /// <summary>The x-ray view of one's own modules.</summary>
    public const int XRay = 17;

    /// <summary>Bushes and the like: no shell minds them, but nobody sees through.</summary>
    public const int ViewObstacleLayer = 18;

    /// <summary>The box around a whole vehicle, which is searched before its plates are.</summary>
    public const int HitBoxAABBLayer = 20;

    /// <summary>Handles and markers of the editors.</summary>
    public const int GizmoLayer = 21;

    /// <summary>The bodies of vehicles.</summary>
    public const int VehicleRig = 25;

    /// <summary>Invisible walls.</summary>
    public const int AirWallLayer = 26;

    /// <summary>The bodies of soldiers.</summary>
    public const int ArmyRig = 27;

    /// <summary>The heavy boxes by which vehicles push debris.</summary>
    public const int FractureBody = 28;

    /// <summary>Pieces of collapsing buildings.</summary>
    public const int Fracture = 29;

    public const int Wheel = 30;

    /// <summary>Spheres on the return rollers, which keep a hull from hanging up on edges.</summary>
    public const int Reinforce = 31;

    /// <summary>What blocks the view.</summary>
    public const int ViewMasks = 1 << TerrainLayer | 1 << BuildingLayer | 1 << ViewObstacleLayer;

    /// <summary>The ground and what stands on it.</summary>
    public const int NonWaterEnvironmentMasks = 1 << TerrainLayer | 1 << BuildingLayer;

    public const int EnvironmentMasks = 1 << WaterLayer | NonWaterEnvironmentMasks;

    private const int Solid = 1 << DefaultLayer | NonWaterEnvironmentMasks;

    /// <summary>Tells physics which layers push each other. Plates, modules and other layers made for searching push nothing.</summary>
    public static void SetCollisions(LayerMatrix layers)
    {
        foreach (int layer in (int[])[WaterLayer, HitBoxLayer, WheelHitBoxLayer, InternalHitBoxLayer, ViewObstacleLayer, HitBoxAABBLayer, GizmoLayer])
            layers.SetMask(layer, 0);

        layers.SetMask(VehicleRig, Solid | 1 << VehicleRig | 1 << AirWallLayer | 1 << ArmyRig);
        layers.SetMask(ArmyRig, Solid | 1 << VehicleRig | 1 << AirWallLayer);
        layers.SetMask(Wheel, Solid);
        layers.SetMask(Reinforce, Solid);
        layers.SetMask(FractureBody, 0);
        layers.SetMask(Fracture, Solid | 1 << Fracture | 1 << FractureBody);
        layers.SetMask(SmokeLayer, 1 << VehicleRig);
    }
}
