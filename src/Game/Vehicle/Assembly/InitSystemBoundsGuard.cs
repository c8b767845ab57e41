namespace Vantrel.Core;

public struct InitSystemBoundsGuardConfig
{
    public BaseInitSystem? System;
    public bool HasKillFloor;
}

/// <summary>Destroys units that have left the world: flung away, or fallen through the ground.</summary>
public sealed class InitSystemBoundsGuard : GameComponent<InitSystemBoundsGuardConfig>, IQuarterTickable
{
    /// <summary>Square of the maximum distance from the origin, 50 km.</summary>
    private const float MaxValidDistanceSqr = 2.5e9f;

    /// <summary>A unit below this height, with no ground within this range below it, has fallen through the map.</summary>
    private const float KillFloorY = -100, GroundRange = 1000;

    /// <summary>Seconds that a unit may spend below the floor.</summary>
    private const float KillFloorDelay = 15;

    private float _belowFloorTime;

    public void QuarterTick(float interval)
    {
        // For a remote unit, the client that drives it decides.
        if (Config.System is not { IsAlive: true, IsReplayed: false } unit || unit.basePawn?.IsRemoteControlled.Get() == true)
            return;

        Vector3 position = unit.GetPosition();
        if (!IsValid(position))
        {
            GameLog.Error(LogModule.Battle, $"[OutOfBounds] {unit.Object.Name} pos={position} — force destroying");
            unit.basePawn?.OnDeadActionCalled(EDeadActionType.Normal);
            return;
        }

        if (!Config.HasKillFloor || unit.basePawn is not { } pawn)
            return;

        // Deep maps are allowed, as long as there is ground.
        if (position.Y >= KillFloorY || Physics.Raycast(position + Vector3.UnitY, -Vector3.UnitY, out RayHit _, GroundRange, SceneLayers.NonWaterEnvironmentMasks))
        {
            _belowFloorTime = 0;
            return;
        }

        _belowFloorTime += interval;
        if (_belowFloorTime >= KillFloorDelay)
            pawn.OnDeadActionCalled(EDeadActionType.Normal);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _belowFloorTime = 0;
    }

    // If a coordinate is NaN or infinite, the squared length is not finite either.
    private static bool IsValid(Vector3 position) =>
        float.IsFinite(position.LengthSquared()) && position.LengthSquared() <= MaxValidDistanceSqr;
}
