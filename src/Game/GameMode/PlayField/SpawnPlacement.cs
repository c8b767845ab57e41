namespace Vantrel.Core;

/// <summary>Finds where a unit can be put down without touching another. Two hulls in one place would throw each other about.</summary>
public static class SpawnPlacement
{
    /// <summary>In metres, from middle to middle.</summary>
    private const float TankClearance = 10, WideClearance = 60;
    private const int Tries = 60;

    /// <summary>In radians. Steps of this angle spread places evenly around the first.</summary>
    private const float GoldenAngle = 2.39996f;

    /// <summary>The ways are only roughly as high as the ground, which is looked for from so far above.</summary>
    private const float ProbeHeight = 4, Lift = 0.3f;

    /// <summary>In metres: ways so near lead out of the water, which is looked for so far above and below a place.</summary>
    private const float NavMeshSnapDistance = 15, WaterProbe = 50;

    /// <summary>Whether a unit would stand in another one there. Side by side there is room.</summary>
    public static bool WouldOverlap(VehicleInfo vehicle, Vector3 position) => IsTaken(position, GetClearance(vehicle) / 2, isAloft: vehicle.type == VehicleInfo.Type.Aviation);

    /// <summary>A tank in the open sea, from where no way leads ashore.</summary>
    public static bool WouldDrown(VehicleInfo vehicle, Vector3 position) => IsOnLand(vehicle) && !NavMesh.SamplePosition(position, NavMeshSnapDistance, BotSpawnPlugin.GetAreaMask(vehicle), out _) &&
        Physics.Raycast(position + Vector3.UnitY * WaterProbe, -Vector3.UnitY, out RayHit surface, 2 * WaterProbe, SceneLayers.EnvironmentMasks) && surface.Collider?.Object.Layer == SceneLayers.WaterLayer;

    /// <param name="snapDistance">So far from a place the ways may lie. Where there are none, the place itself counts.</param>
    /// <returns>The place, and the turn that lays an upright unit on the slope there.</returns>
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

    /// <summary>Wrecks count, and units that are still being put together. How high an aircraft begins, only that itself knows.</summary>
    private static bool IsTaken(Vector3 position, float room, bool isAloft)
    {
        return Scene.Collect<BaseInitSystem>().Exists(unit => unit is not FreeCameraInitSystem && (isAloft ? VectorMath.Horizontal(OffsetTo(unit)) : OffsetTo(unit)).Length() < room);

        Vector3 OffsetTo(BaseInitSystem unit) => unit.GetPositionOrSpawnPoint() - position;
    }
}
