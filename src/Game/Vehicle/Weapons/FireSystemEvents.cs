using Vantrel.Core.Data;

namespace Vantrel.Core;

/// <summary>The weapon fired; the number is its place on its unit.</summary>
[LuaApi]
public sealed class FireSystemOnFiredEvent : StableEvent<IBaseFireSystem, long>;

[LuaApi]
public sealed class FireSystemDamagedInternalModuleEvent : StableEvent<InternalModuleDamageInfo>;

[LuaApi]
public sealed class FireSystemBulletApplyDamageEvent : StableEvent<BulletApplyDamageInfo>;

[LuaApi]
public sealed class FireSystemBulletFiredEvent : StableEvent<BulletFiredInfo>;

/// <summary>The shot met a unit that nothing can harm.</summary>
[LuaApi]
public sealed class FireSystemOnHitGodModeEvent : StableEvent;

/// <summary>So much damage, at this place.</summary>
[LuaApi]
public sealed class FireSystemDamagedEvent : StableEvent<int, Vector3>;

[LuaApi]
public sealed class FireSystemDestroyedEvent : StableEvent<BaseInitSystem>;

/// <summary>The number is the armour that stopped the shot.</summary>
[LuaApi]
public sealed class FireSystemNotPiercedEvent : StableEvent<IBaseFireSystem, int>;

[LuaApi]
public sealed class FireSystemRicochetEvent : StableEvent<IBaseFireSystem>;
