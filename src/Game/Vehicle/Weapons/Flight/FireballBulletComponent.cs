namespace Vantrel.Core;

/// <summary>A burst of flame. Grows as it flies, and burns the first enemy in its way; nothing else stops it.</summary>
public sealed class FireballBulletComponent : BulletComponent
{
    /// <summary>Minimum radius within which the hit boxes of units are enabled, in metres.</summary>
    private const float MinWakeRange = 20;
    private const int MaxHits = 64;
    private const int RingPoints = 24;

    private SceneObject? _debugSphere;

    /// <summary>Current radius in metres.</summary>
    public float Radius => float.Lerp(Flame.GetStartRadius(), Flame.GetEndRadius(), LifeTime > 0 ? Math.Clamp(T / LifeTime, 0, 1) : 1);

    protected override bool IsEnableRayCommand => false;

    private IFireBallType Flame => (IFireBallType)BulletData;

    /// <summary>Burns enemies right at the muzzle, without the search for direct hits that other projectiles need.</summary>
    public override void Execute()
    {
        if (IsInitialized && !IsPoseDriven)
            TickPhysicInteraction();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        SceneNodeManager.ObjectDestroy(_debugSphere);
        _debugSphere = null;
    }

    protected override void OnLaunched()
    {
        if (Flame.IsDebugView())
            _debugSphere = CreateDebugSphere();
    }

    protected override void Movement(float dt)
    {
        if (Flame.HasProjectile())
        {
            base.Movement(dt);
        }
        else
        {
            Position = P0 + Velocity * T;
            Rotation = Turn.Look(Velocity);
        }

        if (_debugSphere.Exists())
            (_debugSphere.Transform.Position, _debugSphere.Transform.LocalScale) = (Position, new Vector3(Radius));
    }

    protected override void TickPhysicInteraction()
    {
        float length = Vector3.Distance(LastPosition, Position);
        if (length < 0.001f || FireOwner is not { baseInitSystem: { } own } weapon || !WakeVehicles(MathF.Max(length, MinWakeRange)))
            return;

        Vector3 direction = (Position - LastPosition) / length;
        Span<RayHit> hits = stackalloc RayHit[MaxHits];
        foreach (RayHit hit in hits[..Physics.SphereCastAll(LastPosition, Radius, direction, hits, length, RayUtil.ArmourMask)])
        {
            if (BaseArmorMono.GetFromCollider(hit.ColliderId) is not { } piece || piece.GetOwner() is not { } vehicle || vehicle == own ||
                own.OwnerTeam != TeamManager.Team.none && vehicle.OwnerTeam == own.OwnerTeam || !weapon.TryDamageViaBulletUID(BulletUid))
                continue;

            Vector3 centre = piece.GetCenterPosition();
            Vector3 point = LastPosition + direction * Vector3.Dot(centre - LastPosition, direction);
            DealSplash(point, VectorMath.NormalizeOrZero(point - centre), Vector3.Distance(P0, point) + ExtraDistance, Velocity.Length(), piece);
            Explode();
            return;
        }
    }

    /// <summary>Enables the hit boxes of units in range. The shooter's stay off: they cannot burn, and would fill the list of hits.</summary>
    private bool WakeVehicles(float range)
    {
        bool isAnyNear = false;
        foreach (VehicleDetectionComponent box in VehicleDetectionComponent.Components)
        {
            Vector3 position = box.GetPosition();
            if (box.vehicle == FireOwner!.baseInitSystem || MathF.Min(Vector3.Distance(position, LastPosition), Vector3.Distance(position, Position)) > range)
                continue;

            box.ToggleHitBox(enable: true, VehicleDetectionComponent.ShotTicks);
            isAnyNear = true;
        }

        return isAnyNear;
    }

    /// <summary>Three rings of radius 1, for tuning flames.</summary>
    private static SceneObject CreateDebugSphere()
    {
        SceneObject sphere = Scene.Create("Fireball");
        foreach (Quaternion plane in (Quaternion[])[Quaternion.Identity, Turn.Euler(90, 0, 0), Turn.Euler(0, 90, 0)])
        {
            LineRenderer ring = sphere.Add<LineRenderer>(line =>
            {
                (line.IsClosed, line.Width) = (true, 0.05f);
                for (int i = 0; i < RingPoints; i++)
                    line.Points.Add(Vector3.Transform(Vector3.UnitX, plane * Turn.Euler(0, 0, 360f * i / RingPoints)));
            });
            SimpleResourceManager.Instance.LoadSceneScopedAsset<Material>(ArtilleryArcView.LineMaterial, material => ring.Material = material);
        }

        return sphere;
    }
}
