/*
 * Picks the targets of a bot's missiles. The base class calls InitGuidanceTarget once at launch,
 * then GetDestination on updates while the missile is guided. SARH missiles follow the radar's
 * lock instead.
 */
namespace Vantrel.Core;

public struct BotMissileGuidanceConfig
{
    public BaseInitSystem? vehicle;
}

/// <summary>Guides a bot's missiles to an enemy.</summary>
public sealed class BotMissileGuidanceComponent : MissileGuidanceComponent<BotMissileGuidanceConfig>
{
    protected override BaseInitSystem Vehicle => Config.vehicle!;

    private BaseInitSystem? CurrentTarget => (Vehicle.basePawn?.Controller as IBotTargetProvider)?.GetCurrentTarget();

    protected override void InitGuidanceTarget(GuidanceEntry entry)
    {
        if (entry.Missile.GuidanceType == EMissileGuidanceType.SARH)
        {
            // Must come before InitSARHTarget, which only copies an existing lock; without one the
            // missile turns ballistic at its next update.
            if (Vehicle.GetRadarSystem() is { LockedTarget: null } radar)
                radar.TryLockTarget(CurrentTarget);
            InitSARHTarget(entry);
        }
        else if (entry.Missile.GuidanceType != EMissileGuidanceType.IR)
        {
            Vector3 own = Vehicle.GetPosition();
            entry.EnemyPoint = AimPointOf(CurrentTarget) ?? FindEnemy(position => Vector3.DistanceSquared(position, own));
            entry.Missile.IsGuided = entry.EnemyPoint is not null;
        }
    }

    /// <summary>
    /// ManualLOS follows the bot's changing target; others keep their first point until Steer
    /// clears it.
    /// </summary>
    protected override Vector3? GetDestination(GuidanceEntry entry) => entry.Missile.GuidanceType == EMissileGuidanceType.ManualLOS
        ? AimPointOf(CurrentTarget)?.Position
        : (entry.EnemyPoint ??= AimPointOf(CurrentTarget))?.Position;
}
