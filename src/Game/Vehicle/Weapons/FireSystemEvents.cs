using Vantrel.Core.Data;

namespace Vantrel.Core;

/// <summary>The weapon fired; the number is its place on its unit.</summary>
public sealed class FireSystemOnFiredEvent : StableEvent<IBaseFireSystem, long>;

public sealed class FireSystemDamagedInternalModuleEvent : StableEvent<InternalModuleDamageInfo>;

public sealed class FireSystemBulletApplyDamageEvent : StableEvent<BulletApplyDamageInfo>;

public sealed class FireSystemBulletFiredEvent : StableEvent<BulletFiredInfo>;

/// <summary>The shot met a unit that nothing can harm.</summary>
public sealed class FireSystemOnHitGodModeEvent : StableEvent;

/// <summary>So much damage, at this place.</summary>
public sealed class FireSystemDamagedEvent : StableEvent<int, Vector3>;

public sealed class FireSystemDestroyedEvent : StableEvent<BaseInitSystem>;

/// <summary>The number is the armour that stopped the shot.</summary>
public sealed class FireSystemNotPiercedEvent : StableEvent<IBaseFireSystem, int>;

public sealed class FireSystemRicochetEvent : StableEvent<IBaseFireSystem>;
