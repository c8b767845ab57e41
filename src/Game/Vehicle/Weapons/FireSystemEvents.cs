using Vantrel.Core.Data;

namespace Vantrel.Core;

/// <summary>Raised when the weapon has fired. The number is the weapon's index on its unit.</summary>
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

/// <summary>Raised with the damage that the weapon has done. The position is on the damaged unit, or zero.</summary>
[LuaApi]
public sealed class FireSystemDamagedEvent : StableEvent<int, Vector3>;

[LuaApi]
public sealed class FireSystemDestroyedEvent : StableEvent<BaseInitSystem>;

/// <summary>The number is the armour that stopped the shot.</summary>
[LuaApi]
public sealed class FireSystemNotPiercedEvent : StableEvent<IBaseFireSystem, int>;

[LuaApi]
public sealed class FireSystemRicochetEvent : StableEvent<IBaseFireSystem>;
