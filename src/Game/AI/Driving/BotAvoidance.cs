namespace Vantrel.Core;

/// <summary>The obstacle right ahead of one bot. <see cref="BotAvoidanceSystem"/> updates it ten times a second.</summary>
public sealed class BotAvoidance : IDisposable
{
    /// <summary>Half the length of the longest tank, in metres: the distances between bots are tuned for tanks.</summary>
    private const float TankHalfLength = 5;

    public BotAvoidance(VehicleInitSystem owner)
    {
        Owner = owner;
        BotAvoidanceSystem.Instance.Register(this);
    }

    public VehicleInitSystem Owner { get; }

    /// <summary>Whether another unit is ahead, and the bot is the one to give way.</summary>
    public bool IsBlocked { get; private set; }

    /// <summary>Whether the unit ahead faces this one, too. Of two such bots, only one waits for the other.</summary>
    public bool IsMutualBlock { get; private set; }

    /// <summary>The nearest unit to avoid ahead, whichever of the two has to wait; null if there is none.</summary>
    public BaseInitSystem? Blocker { get; private set; }

    /// <summary>Extra detection range in metres: a boat needs it to stop.</summary>
    public float LookFurther { get; set; }

    /// <summary>How far a ship's hull extends beyond that of the longest tank, in metres; 0 for other units.</summary>
    public static float OverhangOf(BaseInitSystem unit) =>
        unit is VehicleInitSystem { groundType: EGroundControlType.Ship } ship ? MathF.Max(ship.hitboxBounds.Extents.Z - TankHalfLength, 0) : 0;

    public void Dispose()
    {
        // The system may already be gone when the game quits.
        if (BotAvoidanceSystem.IsValid)
            BotAvoidanceSystem.Instance.Unregister(this);
    }

    internal void Set(BaseInitSystem? blocker, bool isMutual, bool hasToWait) => (Blocker, IsMutualBlock, IsBlocked) = (blocker, isMutual, hasToWait);
}
