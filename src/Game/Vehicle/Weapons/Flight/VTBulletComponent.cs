namespace Vantrel.Core;

/// <summary>A shell with a proximity fuse.</summary>
public sealed class VTBulletComponent : BulletComponent
{
    protected override void TickPhysicInteraction() => TryProximityFuse(Position);
}

/// <summary>A missile with a proximity fuse.</summary>
public sealed class RocketVTBulletComponent : RocketBulletComponent
{
    protected override void TickPhysicInteraction() => TryProximityFuse(Position);
}
