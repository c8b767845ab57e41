namespace Vantrel.Core;

/// <summary>The layers of the scene. Maps, models and packages store these numbers, so they must never change.</summary>
public static class SceneLayers
{
    public const int DefaultLayer = 0;

    /// <summary>Triggers of smoke clouds.</summary>
    public const int SmokeLayer = 2;

    /// <summary>
    /// Triggers of fences, barns and pads. They share the layer of smoke clouds, since both need the same rule: only vehicles and living
    /// soldiers touch them.
    /// </summary>
    public const int CollapseTriggerLayer = SmokeLayer;

    /// <summary>The surface of the water.</summary>
    public const int WaterLayer = 4;

    public const int TerrainLayer = 10;

    /// <summary>Armour plates.</summary>
    public const int HitBoxLayer = 12;

    /// <summary>Plates around wheels and tracks.</summary>
    public const int WheelHitBoxLayer = 13;

    /// <summary>Modules and crew of vehicles, and the body parts of soldiers.</summary>
    public const int InternalHitBoxLayer = 14;

    /// <summary>X-ray views of the armour inspector and of hits.</summary>
    public const int InternalReplay = 15;

    /// <summary>Buildings and other fixed objects of a map.</summary>
    public const int BuildingLayer = 16;

    /// <summary>The x-ray view of the player's own modules.</summary>
    public const int XRay = 17;

    /// <summary>Bushes and other objects that block the view, but no shells.</summary>
    public const int ViewObstacleLayer = 18;

    /// <summary>Boxes around units, for the broad phase of searches.</summary>
    public const int HitBoxAABBLayer = 20;

    /// <summary>Handles and markers of the editors.</summary>
    public const int GizmoLayer = 21;

    /// <summary>The bodies of vehicles.</summary>
    public const int VehicleRig = 25;

    /// <summary>Invisible walls.</summary>
    public const int AirWallLayer = 26;

    /// <summary>The bodies of soldiers.</summary>
    public const int ArmyRig = 27;

    /// <summary>Boxes with which vehicles push debris.</summary>
    public const int FractureBody = 28;

    /// <summary>Pieces of collapsing buildings.</summary>
    public const int Fracture = 29;

    public const int Wheel = 30;

    /// <summary>Spheres on the first and last upper wheels, which keep a hull from getting caught on edges.</summary>
    public const int Reinforce = 31;

    /// <summary>Layers that block the view.</summary>
    public const int ViewMasks = 1 << TerrainLayer | 1 << BuildingLayer | 1 << ViewObstacleLayer;

    /// <summary>The ground and fixed objects on it.</summary>
    public const int NonWaterEnvironmentMasks = 1 << TerrainLayer | 1 << BuildingLayer;

    public const int EnvironmentMasks = 1 << WaterLayer | NonWaterEnvironmentMasks;

    private const int Solid = 1 << DefaultLayer | NonWaterEnvironmentMasks;

    /// <summary>Sets which layers collide. Plates, modules and other layers that are only for queries collide with nothing.</summary>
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
