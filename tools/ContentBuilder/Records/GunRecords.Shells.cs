/*
 * Turns the rounds on a gun's card into the game's shell records. Shell looks a round up by name
 * and lets Make build it once; Make picks the class by the round's kind, lets Fill set the values
 * common to all shells, and then overrides some of them. A mixed belt takes a path of its own,
 * which calls Shell again for its parts. Charge also uses Fill, but needs no gun and stores
 * nothing.
 */
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

// Makes the shells of all kinds.
public sealed partial class GunRecords
{
    private const float Gravity = 9.8f;

    /// <summary>The charge with which a vehicle blows itself up.</summary>
    /// <param name="filling">Grams of TNT.</param>
    public static SelfExplodeBullet Charge(float filling)
    {
        // Stands in for a gun's calibre where Fill derives damage and penetration from one.
        const short likeCalibre = 200;
        var charge = new SelfExplodeBullet { ExplosionRange = Balance.BlastRadius(filling) };
        Fill(charge, new RoundFile("load", "HE", Mass: filling / 500, Filling: filling), likeCalibre);
        return charge;
    }

    /// <summary>
    /// The name alone is the key: a second round with the same name gets the first one's record,
    /// whatever its other values. A belt thus shares the record of a shell that is also loaded
    /// singly.
    /// </summary>
    public BulletData Shell(RoundFile round) => _shells.TryGetValue(round.Name, out BulletData? known) ? known : _shells[round.Name] = Make(round);

    private BulletData Make(RoundFile round)
    {
        if (round.Kind == "Mixed")
            return MixedBelt(round);

        // Laser is tested before the enum is parsed. TryParse heeds case and also accepts numbers,
        // so OfKind has to reject kinds that it cannot make.
        BulletData shell = round.Kind == "Laser" ? Laser(round) : Enum.TryParse(round.Kind, out BulletWarHead kind) ? OfKind(kind, round) :
            throw new ContentException($"'{round.Kind}' is not a kind of shell. Known are {string.Join(", ", Enum.GetNames<BulletWarHead>())}, Laser and Mixed.");
        // Must come before the lines below, which replace the recoil and change the effects that
        // it sets.
        Fill(shell, round, gun.Calibre);
        // The blast reaches beyond the distance at which the fuse fires: a proximity of 6 gives a
        // range of at least 9.
        if (shell is AbstractExplosionBullet explosive)
            explosive.ExplosionRange = Max(Balance.BlastRadius(round.Filling), round.Proximity * 1.5f);
        if (IsLauncher || gun.Belt is not null || gun.Charge is not null)
            shell.fireRecoil = 0;
        if (round.Kind == nameof(BulletWarHead.ROCKET))
            shell.bulletVFX!.weaponProjectileEffect = "Rocket";

        // The shell lives long enough to come down again.
        if (round.HighArc)
        {
            shell.parabolaType = EParabolaType.High;
            // A shell fired straight up is back after 2 * speed / gravity, and 2.2 leaves a tenth
            // to spare: at a speed of 98 it lives 22 seconds instead of 20. This replaces any
            // lifetime set by OfKind.
            Lives(shell, 2.2f * round.Speed / Gravity);
        }

        return shell;
    }

    private static void Fill(BulletData shell, RoundFile round, short calibre)
    {
        // The class of the shell, not the round's kind, decides the branches here. Steps build on
        // each other: ShellEffects.Of receives the shell once its calibre is set, and DeMarreConst
        // needs speed, calibre, penetration and masses.
        bool isExplosive = shell is AbstractExplosionBullet;
        shell.Name = round.Name;
        shell.damage = round.Damage ?? (shell is SmokeBullet ? (short)1 : Balance.Damage(calibre, isExplosive));
        shell.velocity = round.Speed;
        shell.fireRecoil = Balance.Recoil(round.Mass, round.Speed);
        shell.caliber = calibre;
        shell.bulletVFX = ShellEffects.Of(shell);
        // A shell that is not explosive keeps the card's number, even 0. The later arms serve
        // explosive shells whose card gives none.
        shell.penetration = shell switch
        {
            _ when round.Penetration > 0 || !isExplosive => round.Penetration,
            SmokeBullet => 1,
            VTATGMBullet => Balance.FragmentPenetration(calibre),
            _ => Balance.BlastPenetration(calibre)
        };
        if (isExplosive && shell is not (Bomb or TorpedoBullet or SelfExplodeBullet or VTATGMBullet))
            shell.overpressurePower = Balance.BlastFeltInside;
        shell.moduleData = new InternalModuleBulletData
        {
            explosiveMassEqualTNT = round.Filling,
            mass = round.Mass,
            fuseDelay = isExplosive ? 0 : 1.2f,
            fuseSensitivity = isExplosive ? 0.1f : calibre / 5f
        };

        // Without a constant the game searches for one, in steps so coarse that a worse shell may pierce more than a better one.
        if (shell.IsDemarrePeneration() && shell.penetration > 0)
            shell.warHeadMaterial = new WarheadMaterial { Name = $"{round.Name} warhead", drag = shell.GetDefaultDrag(), demarreConst = DeMarreConst(shell) };
    }

    /// <summary>The constant with which de Marre's formula gives exactly the penetration on the card.</summary>
    private static float DeMarreConst(BulletData shell)
    {
        float diameter = shell.caliber / 100f, mass = shell.moduleData.mass;
        // This is the formula solved for its constant, with the calibre in decimetres: 75 becomes
        // 0.75. Speed 800, mass 6.8, penetration 100 and a Knap of 1 give about 2740. The
        // penetration must not be 0, which the caller checks.
        return shell.velocity * Sqrt(100 * BulletUtil.GetKnap(mass, shell.moduleData.explosiveMassEqualTNT) * mass / (shell.penetration * Pow(diameter, 1.9f)));
    }

    /// <summary>
    /// The first matching arm wins, so a rocket with a range becomes an unsteered missile before
    /// the plain rocket is tried; it still needs a valid guidance. The casts rely on the smaller
    /// enums sharing their numbers with BulletWarHead.
    /// </summary>
    private BulletData OfKind(BulletWarHead kind, RoundFile round) => kind switch
    {
        BulletWarHead.Smoke => new SmokeBullet(),
        BulletWarHead.FireBall => Flame(round),
        BulletWarHead.TORPEDO => Lives(new TorpedoBullet { ejectVelocity = round.Speed, waterLevel = -0.6f }, round.Range / round.Speed),
        BulletWarHead.ATGM => Missile(round),
        BulletWarHead.ROCKET when round.Range > 0 => Missile(round with { Turn = 0 }, RocketWarhead.ROCKET),

        BulletWarHead.Bomb => new Bomb(),

        // The rocket flies like a shell, so that artillery can be aimed in the usual way.
        BulletWarHead.ROCKET => Lives(new ExplosionBullet(), 2.2f * round.Speed / Gravity),
        _ when Enum.IsDefined((ExplosionWarhead)kind) => round.Proximity > 0
            ? new VTExplosionBullet { explosionWarhead = (ExplosionWarhead)kind, vtRange = round.Proximity }
            : new ExplosionBullet { explosionWarhead = (ExplosionWarhead)kind },
        _ when Enum.IsDefined((HEATBulletWarhead)kind) => new HEATBullet { heatBulletWarhead = (HEATBulletWarhead)kind },
        _ when Enum.IsDefined((PenetrateWarhead)kind) => new PenetrateBullet { warhead = (PenetrateWarhead)kind },
        _ => throw new ContentException($"Guns fire no {kind}.")
    };

    /// <summary>Makes a belt of several kinds of shells. Its own values, which lists show, are made from its first shell.</summary>
    private ChainBulletData MixedBelt(RoundFile round)
    {
        if (round.Mixed.Length == 0)
            throw new ContentException($"The belt '{round.Name}' lists no shells as 'mixed'.");

        var belt = new ChainBulletData { warhead = PenetrateWarhead.AC, chainBullets = [.. round.Mixed.Select(Shell)] };
        // The copy carries the belt's name, so the first round itself stays unchanged.
        Fill(belt, round.Mixed[0] with { Name = round.Name }, gun.Calibre);
        // Make returns a belt at once and skips its own recoil rule, so the value from Fill is
        // cleared here.
        belt.fireRecoil = 0;
        return belt;
    }

    private static LaserBullet Laser(RoundFile round) => new() { laserMaxDistance = round.Range, isDeclineByDistance = false };

    private static BulletData Flame(RoundFile round) => Lives(new FireBallBullet
    {
        maxFlyDistance = round.Range,
        startRadius = 0.6f,
        endRadius = 2.2f,
        fireBallModuleData = new FireBallBullet.FireBallModuleData { fuelMassPerShot = round.Mass * 1000, maxDamagePerShell = 12 }
    }, round.Range / round.Speed);

    private static BulletData Missile(RoundFile round, RocketWarhead warhead = RocketWarhead.ATGM)
    {
        (EMissileGuidanceType guidance, bool isTv) = round.Guidance switch
        {
            "sight" => (EMissileGuidanceType.ManualLOS, false),
            "television" => (EMissileGuidanceType.ManualLOS, true),
            "homing" => (EMissileGuidanceType.AutoProNav, false),
            "radar" => (EMissileGuidanceType.SARH, false),
            _ => throw new ContentException($"'{round.Name}' is steered by '{round.Guidance}'. Choose sight, television, homing or radar.")
        };

        // When the player aims at the sky, the missile steers for a point ahead of it, at a distance in metres that equals the acceleration. A point
        // that the missile reaches within two moves has no effect.
        const float sway = 0.03f, launchSeconds = 1;
        // A speed of 200 gives an acceleration of 120, and so a steering point 120 metres ahead.
        // With a range of 4000 the missile lives 20 + 1 seconds.
        float acceleration = round.Speed * 0.6f, seconds = round.Range / round.Speed + launchSeconds;
        bool isAutoGuided = guidance != EMissileGuidanceType.ManualLOS;
        BulletData missile;
        // Penetration decides first; proximity makes a fuse only for missiles without it. Both
        // branches set the shared values separately, so a new one belongs in both.
        if (round.Penetration > 0)
        {
            missile = new ATGMBullet
            {
                rocketWarhead = warhead,
                guidanceType = guidance,
                isAutoGuided = isAutoGuided,
                isTv = isTv,
                maxRotateDegree = round.Turn,
                disturbRange = sway,
                acceleration = acceleration,
                fuelDuration = seconds
            };
        }
        else
        {
            ExplosionATGMBullet blast = round.Proximity > 0 ? new VTATGMBullet { vtRange = round.Proximity } : new ExplosionATGMBullet();
            (blast.guidanceType, blast.isAutoGuided, blast.isTv, blast.maxRotateDegree) = (guidance, isAutoGuided, isTv, round.Turn);
            (blast.rocketWarhead, blast.disturbRange, blast.acceleration, blast.fuelDuration) = (warhead, sway, acceleration, seconds);
            missile = blast;
        }

        // Missiles have no gravity: with any, a bot would aim them too high.
        missile.gravityDamper = 0;
        return Lives(missile, seconds);
    }

    /// <summary>
    /// Returns the same object, so that a shell can be made and timed in one expression. A later
    /// call replaces the earlier time.
    /// </summary>
    private static BulletData Lives(BulletData shell, float seconds)
    {
        (shell.isOverrideLifeTime, shell.overrideLifetime) = (true, seconds);
        return shell;
    }
}
