namespace Vantrel.Core;

/// <summary>A unit has used one of its skills.</summary>
public sealed class SkillActivatedEvent : IVtrEvent
{
    public int entityId;
    public Vector3 aimPosition;
    public AbstractSkillConfig? skillConfig;

    public override void OnRecycled() => (entityId, aimPosition, skillConfig) = (0, Vector3.Zero, null);
}

/// <summary>What a shot did inside a vehicle, to be shown once more.</summary>
public sealed class InternalDamageReplayEvent : IVtrEvent
{
    public InternalModuleDamageInfo? DamageInfo;
    public bool IsLocalPlayerKnockDown;

    public static void Raise(InternalModuleDamageInfo shot, bool isLocalPlayerKnockDown)
    {
        InternalDamageReplayEvent replay = RecyclableVtrEvent.Get<InternalDamageReplayEvent>();
        (replay.DamageInfo, replay.IsLocalPlayerKnockDown) = (shot, isLocalPlayerKnockDown);
        VtrEventManager.DispatchEvent(replay);
    }

    public override void OnRecycled() => (DamageInfo, IsLocalPlayerKnockDown) = (null, false);
}
