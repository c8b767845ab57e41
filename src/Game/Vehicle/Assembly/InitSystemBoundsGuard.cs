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
    private const float KillFloorY = -100;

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

        if (pawn.transform!.Position.Y >= KillFloorY)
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
