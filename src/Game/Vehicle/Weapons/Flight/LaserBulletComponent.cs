namespace Vantrel.Core;

/// <summary>A laser pulse: hits the first thing on its line at once, and never outlives its launch.</summary>
public sealed class LaserBulletComponent : BulletComponent
{
    private const int MaxHits = 10;
    /// <summary>Search distance for armour behind a unit's box, in metres.</summary>
    private const float BoxReach = 25;

    protected override bool IsEnableRayCommand => false;

    public override void Execute()
    {
        base.Execute();
        Explode();
    }

    protected override void Movement(float dt) { }

    protected override void TickPhysicInteraction()
    {
        var query = new QueryParameters
        {
            LayerMask = SceneLayers.NonWaterEnvironmentMasks | 1 << SceneLayers.HitBoxAABBLayer,
            HitMultipleFaces = true,
            HitBackFaces = true
        };
        Span<RayHit> hits = stackalloc RayHit[MaxHits];
        foreach (RayHit hit in hits[..Physics.RaycastAll(Position, Forward, hits, ((ILaser)BulletData).GetLaserDistance(), query)])
        {
            if (!VehicleDetectionComponent.TryGet(hit.Collider, out VehicleDetectionComponent? box))
            {
                Explode();
                return;
            }

            if (box.vehicle == FireOwner?.baseInitSystem)
                continue;

            // If the muzzle is inside the box, the ray has hit only the far side, behind the armour: search from the muzzle.
            Vector3 from = hit.Distance < BoxReach ? Position : hit.Point;
            box.ToggleHitBox(enable: true, VehicleDetectionComponent.ShotTicks);
            float range = Vector3.Distance(from, hit.Point) + BoxReach;
            if (TryPrepareDirectHitContext(from, Forward, range, BulletData.velocity, hit.Distance + ExtraDistance) is not { } struck)
                continue;

            DealDirectHit(struck);
            Explode();
            return;
        }
    }
}
