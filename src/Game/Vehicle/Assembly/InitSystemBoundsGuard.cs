namespace Vantrel.Core;

public struct InitSystemBoundsGuardConfig
{
    public BaseInitSystem? System;
    public bool HasKillFloor;
}

/// <summary>Ends units that have left the world: flung away, or fallen through the ground.</summary>
public sealed class InitSystemBoundsGuard : GameComponent<InitSystemBoundsGuardConfig>, IQuarterTickable
{
    /// <summary>Nobody has any business 50 km from the middle of the map.</summary>
    private const float MaxValidDistanceSqr = 2.5e9f;

    /// <summary>Whoever is below this, with no ground so far below him, has fallen through it.</summary>
    private const float KillFloorY = -100, GroundRange = 1000;

    /// <summary>Seconds that a unit may spend below the floor.</summary>
    private const float KillFloorDelay = 15;

    private float _belowFloorTime;

    public void QuarterTick(float interval)
    {
        // Who drives it elsewhere decides about its end there.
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

        // A map may lie as deep as its author likes.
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

    // The square of a position that is no number, or is infinite, is never finite either.
    private static bool IsValid(Vector3 position) =>
        float.IsFinite(position.LengthSquared()) && position.LengthSquared() <= MaxValidDistanceSqr;
}
