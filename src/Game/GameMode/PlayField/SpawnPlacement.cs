namespace Vantrel.Core;

/// <summary>Finds free positions for units. Two overlapping hulls would throw each other about.</summary>
public static class SpawnPlacement
{
    /// <summary>Preferred distance between the centres of two units, in metres.</summary>
    private const float TankClearance = 10, WideClearance = 60;
    private const int Tries = 60;

    /// <summary>In radians. Golden-angle spiral (Vogel 1979): spreads positions evenly around the first position.</summary>
    private const float GoldenAngle = 2.39996f;

    /// <summary>
    /// In metres: how far above the navmesh the ray to the ground starts, since the navmesh
    /// follows the ground only roughly, and how far above the ground units are placed.
    /// </summary>
    private const float ProbeHeight = 4, Lift = 0.3f;

    /// <summary>
    /// In metres: a unit this close to the navmesh can leave the water. The water's surface is searched this far above and below a position.
    /// </summary>
    private const float NavMeshSnapDistance = 15, WaterProbe = 50;

    /// <summary>Whether another unit is too close to this position. Vehicles can still stand side by side.</summary>
    public static bool WouldOverlap(VehicleInfo vehicle, Vector3 position) => IsTaken(position, GetClearance(vehicle) / 2, isAloft: vehicle.type == VehicleInfo.Type.Aviation);

    /// <summary>True for a land vehicle in open water, from where no navmesh leads ashore.</summary>
    public static bool WouldDrown(VehicleInfo vehicle, Vector3 position) => IsOnLand(vehicle) && !NavMesh.SamplePosition(position, NavMeshSnapDistance, BotSpawnPlugin.GetAreaMask(vehicle), out _) &&
        Physics.Raycast(position + Vector3.UnitY * WaterProbe, -Vector3.UnitY, out RayHit surface, 2 * WaterProbe, SceneLayers.EnvironmentMasks) && surface.Collider?.Object.Layer == SceneLayers.WaterLayer;

    /// <param name="snapDistance">Largest distance to the navmesh. If the navmesh is further away, the position itself is used.</param>
    /// <returns>The position, and the rotation that aligns an upright unit with the slope.</returns>
    public static (Vector3 Position, Quaternion Lean) FindNear(VehicleInfo vehicle, Vector3 anchor, float snapDistance)
    {
        float clearance = GetClearance(vehicle);
        Vector3 position = anchor;
        Vector3? dry = null, wet = null;
        for (int i = 0; i < Tries && dry is null; i++)
        {
            (float sin, float cos) = MathF.SinCos(i * GoldenAngle);
            position = anchor + new Vector3(cos, 0, sin) * (clearance * MathF.Sqrt(i));
            if (NavMesh.SamplePosition(position, snapDistance, BotSpawnPlugin.GetAreaMask(vehicle), out NavHit navHit))
                position = navHit.Position;
            if (IsTaken(position, clearance, isAloft: vehicle.type == VehicleInfo.Type.Aviation))
                continue;

            if (WouldDrown(vehicle, position))
                wet ??= position;
            else
                dry = position;
        }

        position = dry ?? wet ?? position;
        return IsOnLand(vehicle) && Physics.Raycast(position + Vector3.UnitY * ProbeHeight, -Vector3.UnitY, out RayHit ground, 4 * ProbeHeight, SceneLayers.NonWaterEnvironmentMasks)
            ? (ground.Point + Vector3.UnitY * Lift, Turn.FromTo(Vector3.UnitY, ground.Normal))
            : (position, Quaternion.Identity);
    }

    private static bool IsOnLand(VehicleInfo vehicle) => vehicle.type != VehicleInfo.Type.Aviation && vehicle.GetPreferSpawnPointType() != ESpawnPointType.OnWater;

    private static float GetClearance(VehicleInfo vehicle) => IsOnLand(vehicle) ? TankClearance : WideClearance;

    /// <summary>
    /// Whether another unit is too close, including wrecks and units that are still being assembled. For
    /// aircraft only the horizontal distance counts, since their altitude is not known here.
    /// </summary>
    private static bool IsTaken(Vector3 position, float room, bool isAloft)
    {
        return Scene.Collect<BaseInitSystem>().Exists(unit => unit is not FreeCameraInitSystem && (isAloft ? VectorMath.Horizontal(OffsetTo(unit)) : OffsetTo(unit)).Length() < room);

        Vector3 OffsetTo(BaseInitSystem unit) => unit.GetPositionOrSpawnPoint() - position;
    }
}
