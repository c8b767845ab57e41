namespace Vantrel.Core;

/// <summary>A unit has used one of its skills.</summary>
public sealed class SkillActivatedEvent : IVtrEvent
{
    public int entityId;
    public Vector3 aimPosition;
    public AbstractSkillConfig? skillConfig;

    public override void OnRecycled() => (entityId, aimPosition, skillConfig) = (0, Vector3.Zero, null);
}

/// <summary>Requests a damage replay, which shows the damage inside a unit.</summary>
public sealed class InternalDamageReplayEvent : IVtrEvent
{
    public InternalModuleDamageInfo? DamageInfo;
    public bool IsLocalPlayerKnockDown;

    /// <summary>
    /// Whether to show the replay to this player. False for hits between other
    /// players, which a server reports as well; spectators see them all.
    /// </summary>
    public bool ConcernsPlayer => GameDataManager.OfflineMode.Get() || IsLocalPlayerKnockDown || DamageInfo?.fireOwner?.baseInitSystem?.IsLocalPlayer() == true
        || !GameModeManager.Instance.TryGetMainPlayer(out _);

    public static void Raise(InternalModuleDamageInfo shot, bool isLocalPlayerKnockDown)
    {
        InternalDamageReplayEvent replay = RecyclableVtrEvent.Get<InternalDamageReplayEvent>();
        (replay.DamageInfo, replay.IsLocalPlayerKnockDown) = (shot, isLocalPlayerKnockDown);
        VtrEventManager.DispatchEvent(replay);
    }

    public override void OnRecycled() => (DamageInfo, IsLocalPlayerKnockDown) = (null, false);
}
