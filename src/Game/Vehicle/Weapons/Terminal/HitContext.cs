namespace Vantrel.Core;

/// <summary>A hit or explosion: the shooter, the shell and the place.</summary>
public class HitContext
{
    private WeaponHandle _fireOwner;

    public required long BulletUid { get; init; }

    /// <summary>In metres per second, at the hit.</summary>
    public required float ShellVelocity { get; init; }

    /// <summary>In metres from the muzzle.</summary>
    public required float Distance { get; init; }

    /// <summary>Unit direction of the shell.</summary>
    public required Vector3 BulletDir { get; init; }
    public required Vector3 HitPoint { get; init; }
    public required BulletData BulletData { get; init; }

    /// <summary>The weapon that fired the shot; null once it is gone.</summary>
    public required IBaseFireSystem? FireOwner
    {
        get => _fireOwner.Weapon;
        init => _fireOwner = new WeaponHandle(value);
    }

    /// <summary>The module behind a piece, if the shooter can damage it.</summary>
    public InternalModuleComponent? DamageableModule(BaseArmorMono piece) =>
        piece is InternalModule { Component: { } module } && FireOwner?.baseInitSystem is { } shooter && module.CanDamage(shooter.OwnerTeam) ? module : null;
}

/// <summary>A hit on a piece of armour.</summary>
public sealed class DirectHitContext : HitContext
{
    public required Vector3 HitNormal { get; init; }
    public required BaseArmorMono hitBaseArmor { get; init; }

    /// <summary>In degrees; 0 is head-on.</summary>
    public float GetNormalAngle() => Turn.Between(-BulletDir, HitNormal);
}
