namespace Vantrel.Core;

public interface IMissileGuidanceComponent
{
    void OnMissileLaunched(RocketBulletComponent missile, IBaseFireSystem fireSystem);
    void OnMissileExploded(RocketBulletComponent missile);

    /// <summary>The unit's missiles in flight.</summary>
    List<GuidanceEntry> Missiles { get; }
}

/// <summary>A missile in flight and its target.</summary>
public sealed class GuidanceEntry : IRecyable
{
    /// <summary>Seconds that a missile waits for the radar to illuminate its target again.</summary>
    public const float SARHLostTimeout = 5;

    public RocketBulletComponent Missile = null!;
    /// <summary>Identifies the shot: missile objects are pooled.</summary>
    public long BulletUid;
    public Transform? EnemyPoint;
    public BaseRadarSystem? RadarSystem;
    public BaseInitSystem? SarhTarget;
    public float SarhLostTime;

    public void OnRecycled() => (Missile, BulletUid, EnemyPoint, RadarSystem, SarhTarget, SarhLostTime) = (null!, 0, null, null, null, 0);
}

/// <summary>Steers a unit's missiles. Derived classes choose the targets, for the player and for bots.</summary>
public abstract class MissileGuidanceComponent<T> : GameComponent<T>, IUpdatable, IMissileGuidanceComponent where T : struct
{
    public List<GuidanceEntry> Missiles { get; } = [];

    protected abstract BaseInitSystem Vehicle { get; }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<ATGMEvent>(OnMissileEvent);
    }

    public void OnMissileLaunched(RocketBulletComponent missile, IBaseFireSystem fireSystem)
    {
        GuidanceEntry entry = RecycleClassManager.Get<GuidanceEntry>();
        (entry.Missile, entry.BulletUid) = (missile, missile.BulletUid);
        InitGuidanceTarget(entry);
        Missiles.Add(entry);
    }

    public void OnMissileExploded(RocketBulletComponent missile)
    {
        for (int i = Missiles.Count - 1; i >= 0; i--)
        {
            if (Missiles[i].Missile == missile)
                Forget(i);
        }
    }

    public void Update(float dt)
    {
        for (int i = Missiles.Count - 1; i >= 0; i--)
        {
            GuidanceEntry entry = Missiles[i];
            if (!entry.Missile.IsFlying(entry.BulletUid))
                Forget(i);
            else if (entry.Missile.GuidanceType == EMissileGuidanceType.SARH)
                FollowRadar(entry, dt);
            else if (entry.Missile.GuidanceType != EMissileGuidanceType.IR && entry.Missile.IsGuided)
                Steer(entry);
        }
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        while (Missiles.Count > 0)
            Forget(Missiles.Count - 1);
    }

    /// <summary>The point of a unit at which missiles aim; null without a living unit.</summary>
    protected static Transform? AimPointOf(BaseInitSystem? unit) => unit is { IsAlive: true } ? unit.GetBotPoint() : null;

    protected abstract void InitGuidanceTarget(GuidanceEntry entry);

    /// <summary>The current destination of a missile that is steered by hand or by its own seeker; null if there is none.</summary>
    protected abstract Vector3? GetDestination(GuidanceEntry entry);

    /// <summary>Semi-active radar homing: the missile follows the target that the radar has locked.</summary>
    protected void InitSARHTarget(GuidanceEntry entry)
    {
        if (Vehicle.GetRadarSystem() is not { IsActive: true, LockedTarget.target: { } target } radar)
            return;

        (entry.RadarSystem, entry.SarhTarget, entry.EnemyPoint) = (radar, target, target.GetBotPoint());
        radar.NotifyMissileLaunch(target);
    }

    /// <summary>The aim point of the living enemy for which the given function returns the smallest value.</summary>
    protected Transform? FindEnemy(Func<Vector3, float> measure) => VehicleDetectionComponent.Components
        .Where(box => box.vehicle is { } unit && unit.OwnerTeam != Vehicle.OwnerTeam)
        .Select(static box => AimPointOf(box.vehicle))
        .OfType<Transform>()
        .MinBy(point => measure(point.Position));

    private void Steer(GuidanceEntry entry)
    {
        if (entry.EnemyPoint is { Object.IsGone: true })
            entry.EnemyPoint = null;

        if (GetDestination(entry) is { } point)
            entry.Missile.SetDestination(point);
        else
            entry.Missile.IsGuided = false;
    }

    private static void FollowRadar(GuidanceEntry entry, float dt)
    {
        RocketBulletComponent missile = entry.Missile;
        if (entry is not { SarhTarget: { IsAlive: true } target, EnemyPoint: { } point, RadarSystem: { } radar })
        {
            missile.ForcePhase(EMissilePhase.Ballistic);
        }
        else if (radar.IsIlluminating(target))
        {
            entry.SarhLostTime = 0;
            missile.SetDestination(point.Position);
            radar.NotifyMissileLaunch(target);
            if (missile.Phase == EMissilePhase.Inertial)
                missile.ForcePhase(EMissilePhase.Boost);
        }
        else
        {
            entry.SarhLostTime += dt;
            missile.ForcePhase(entry.SarhLostTime < GuidanceEntry.SARHLostTimeout ? EMissilePhase.Inertial : EMissilePhase.Ballistic);
        }
    }

    private void OnMissileEvent(ATGMEvent eventRef)
    {
        if (eventRef is not { component: { } missile, fireOwner: { } weapon } || weapon.baseInitSystem != Vehicle)
            return;

        if (eventRef.state)
            OnMissileLaunched(missile, weapon);
        else
            OnMissileExploded(missile);
    }

    private void Forget(int index)
    {
        RecycleClassManager.Return(Missiles[index]);
        Missiles.RemoveAt(index);
    }
}
