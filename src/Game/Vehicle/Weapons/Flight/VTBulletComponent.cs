namespace Vantrel.Core;

/// <summary>A shell with a proximity fuse.</summary>
public sealed class VTBulletComponent : BulletComponent
{
    protected override void TickPhysicInteraction() => TickProximityFuse();
}

/// <summary>A missile with a proximity fuse.</summary>
public sealed class RocketVTBulletComponent : RocketBulletComponent
{
    protected override void TickPhysicInteraction() => TickProximityFuse();
}
