namespace Vantrel.Core;

/// <summary>What a bot knows of the unit right before it. <see cref="BotAvoidanceSystem"/> looks ten times a second.</summary>
public sealed class BotAvoidance : IDisposable
{
    /// <summary>Half the length of the longest tank, in metres. The distances that bots keep are meant for such.</summary>
    private const float TankHalfLength = 5;

    public BotAvoidance(VehicleInitSystem owner)
    {
        Owner = owner;
        BotAvoidanceSystem.Instance.Register(this);
    }

    public VehicleInitSystem Owner { get; }

    /// <summary>Somebody is in the way, and the bot has to wait.</summary>
    public bool IsBlocked { get; private set; }

    /// <summary>Two units face each other. One of them waits, the other may pass.</summary>
    public bool IsMutualBlock { get; private set; }

    /// <summary>The nearest unit ahead, whoever has to wait; null if the way is free.</summary>
    public BaseInitSystem? Blocker { get; private set; }

    /// <summary>So many metres beyond the usual it looks ahead: a boat needs them to stop.</summary>
    public float LookFurther { get; set; }

    /// <summary>By how many metres a hull reaches out further than that of a tank.</summary>
    public static float OverhangOf(BaseInitSystem unit) =>
        unit is VehicleInitSystem { groundType: EGroundControlType.Ship } ship ? MathF.Max(ship.hitboxBounds.Extents.Z - TankHalfLength, 0) : 0;

    public void Dispose()
    {
        // The game may be on its way out.
        if (BotAvoidanceSystem.IsValid)
            BotAvoidanceSystem.Instance.Unregister(this);
    }

    internal void Set(BaseInitSystem? blocker, bool isMutual, bool hasToWait) => (Blocker, IsMutualBlock, IsBlocked) = (blocker, isMutual, hasToWait);
}
