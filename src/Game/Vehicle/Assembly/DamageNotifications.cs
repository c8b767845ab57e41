namespace Vantrel.Core;

/// <summary>A shot glanced off the unit.</summary>
[LuaApi]
public readonly struct OnRicochetedCallback(IBaseFireSystem? fireOwner, long bulletUid)
{
    public readonly IBaseFireSystem? fireOwner = fireOwner;
    public readonly long bulletUid = bulletUid;
}

/// <summary>The unit has taken damage.</summary>
[LuaApi]
public readonly struct OnDamagedCallback(IBaseFireSystem? fireOwner, long bulletUid, int damage, Vector3 hitPosition)
{
    public readonly IBaseFireSystem? fireOwner = fireOwner;
    public readonly long bulletUid = bulletUid;
    public readonly int damage = damage;
    public readonly Vector3 hitPosition = hitPosition;
}

/// <summary>The unit's armour has stopped a shot. The damage is what the shot would have done.</summary>
[LuaApi]
public readonly struct OnNotBreakDownCallback(IBaseFireSystem? fireOwner, long bulletUid, int damage, Vector3 hitPosition)
{
    public readonly IBaseFireSystem? fireOwner = fireOwner;
    public readonly long bulletUid = bulletUid;
    public readonly int damage = damage;
    public readonly Vector3 hitPosition = hitPosition;
}

[LuaApi]
public sealed class OnRicochetedEvent : StableEvent<OnRicochetedCallback>;

[LuaApi]
public sealed class OnDamagedEvent : StableEvent<OnDamagedCallback>;

[LuaApi]
public sealed class OnNotBreakDownEvent : StableEvent<OnNotBreakDownCallback>;
