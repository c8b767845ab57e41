namespace Vantrel.Core;

/// <summary>What a bot knows of the unit right before it. <see cref="BotAvoidanceSystem"/> looks ten times a second.</summary>
public sealed class BotAvoidance : IDisposable
{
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

    public void Dispose()
    {
        // The game may be on its way out.
        if (BotAvoidanceSystem.IsValid)
            BotAvoidanceSystem.Instance.Unregister(this);
    }

    internal void Set(BaseInitSystem? blocker, bool isMutual, bool hasToWait) => (Blocker, IsMutualBlock, IsBlocked) = (blocker, isMutual, hasToWait);
}
