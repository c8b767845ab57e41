using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.Utils;
using Vantrel.Engine;

namespace Vantrel.Tests;

/// <summary>One gun and one target, at any position and angle. Shells fly in a straight line towards their aiming point.</summary>
public sealed class FiringRange : IDisposable
{
    /// <summary>Height at which the target hangs, in metres.</summary>
    public const float Height = 50;

    private const float Distance = 20;

    private long _shots;
    private BulletApplyDamageInfo? _hit;
    private bool _isNotPierced;
    private int _damage = -1;

    /// <param name="target">The guid of the vehicle to shoot at.</param>
    /// <param name="shooter">The guid of the vehicle whose gun it is.</param>
    public FiringRange(string target, string shooter = "t34_85")
    {
        Field = new TestField();
        Target = Field.Spawn(target, new Vector3(0, 0, 100));
        Shooter = Field.Spawn(shooter, Vector3.Zero, TeamManager.Team.red);
        Field.Game.Run(2);

        // The target hangs in the air, so that shells can reach it from below, and does not swing.
        RigidBody body = Target.GetRigidbody()!;
        body.IsKinematic = true;
        body.Position += Vector3.UnitY * Height;
        Field.Game.Run(0.1f);
        Gun.OnBulletApplyDamage.AddListener(info => _hit = info);
        Gun.OnNotPierced.AddListener((_, _) => _isNotPierced = true);
        Gun.OnDamaged.AddListener((damage, _) => _damage = damage);
    }

    public TestField Field { get; }
    public VehicleInitSystem Target { get; }
    public VehicleInitSystem Shooter { get; }
    public TankFire Gun => Shooter.vehicleComponents.mainTankFire!;

    public T Shell<T>() where T : BulletData => Gun.bulletDataList.OfType<T>().First();

    /// <summary>Fires one shell in a direction at a point of the world, and returns its effect.</summary>
    public Shot Fire(BulletData shell, Vector3 at, Vector3 direction)
    {
        (_hit, _isNotPierced, _damage) = (null, false, -1);
        BulletComponent bullet = Launch(shell, at, direction, Distance);
        Field.Game.RunUntil(() => bullet.RicochetTimer > 0 || _hit is not null, atMostSeconds: 2);
        bool isRicochet = bullet.RicochetTimer > 0;
        if (isRicochet)
            bullet.Explode();
        Field.Game.Run(0.04f);
        return new Shot(_hit, isRicochet, IsPierced: _damage >= 0 && !_isNotPierced, Math.Max(_damage, 0));
    }

    /// <summary>Launches a shell towards a point of the world.</summary>
    public BulletComponent Launch(BulletData shell, Vector3 at, Vector3 direction, float distance) => Launch(Gun, shell, at, direction, distance, ++_shots);

    /// <summary>Launches a shell of any gun on any field towards a point of the world.</summary>
    public static BulletComponent Launch(TankFire gun, BulletData shell, Vector3 at, Vector3 direction, float distance, long shot)
    {
        BulletComponent bullet = BulletManager.Instance.GetBullet(shell)!;
        bullet.Position = at - direction * distance;
        bullet.Rotation = Turn.Look(direction);
        bullet.UseGravity = false;
        bullet.Initialize(BulletUIDUtil.EncodeUID(gun.baseInitSystem!.GetIndex(), 0, shot, gun.bulletDataList.IndexOf(shell)), gun, shell, bullet.Position);
        return bullet;
    }

    /// <summary>Repairs the target's armour and modules.</summary>
    public void Repair()
    {
        foreach (HitBox plate in Target.vehicleComponents.HitBoxes)
            plate.Repair(EModuleRepairType.Point);
        foreach (InternalModule module in Target.referenceManager!.InternalModules)
            module.Repair(EModuleRepairType.Point);
    }

    public void Dispose() => Field.Dispose();

    public readonly record struct Shot(BulletApplyDamageInfo? Hit, bool IsRicochet, bool IsPierced, int Damage);
}
