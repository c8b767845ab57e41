namespace Vantrel.Core.FPS;

/// <summary>Base of all tasks of soldiers: follows paths, finds enemies and shoots at them.</summary>
public abstract class AbstractArmyTaskHandler : AbstractBotTaskHandler
{
    /// <summary>In metres. Soldiers do not fight enemies farther away, even if these shoot. Tank gunners look for soldiers no farther away either.</summary>
    public const float AttackRange = 200;

    /// <summary>A soldier fires only when the muzzle points this near to the target, in degrees.</summary>
    private const float FireConeAngle = 5;

    /// <summary>After at least this many rounds the soldier pauses: the longer the weapon fires, the wider it spreads.</summary>
    private const int BurstLength = 4;

    /// <summary>Within this distance an enemy is attacked however many attackers it has.</summary>
    private const float SelfDefenceRange = 30;

    private readonly List<(float Distance, BaseInitSystem Unit)> _groundTargets = [];

    protected ArmyInitSystem Army => (ArmyInitSystem)Vehicle!;
    protected ArmyBotController Bot => (ArmyBotController)Army.basePawn!.Controller!;
    protected ArmyPathFollower PathFollower => Bot.PathFollower!;

    public override void OnRecycled()
    {
        base.OnRecycled();
        _groundTargets.Clear();
    }

    /// <summary>Whether the soldier ignores this enemy for now.</summary>
    protected virtual bool IsBlackBlocked(BaseInitSystem target) => false;

    /// <summary>The living enemies that are neither in smoke nor ignored, the nearest first. The list is valid until the next call.</summary>
    protected List<(float Distance, BaseInitSystem Unit)> RefreshGroundTargets()
    {
        _groundTargets.Clear();
        Vector3 eye = Army.GetPlayerPosition();
        foreach (BaseInitSystem unit in Army.GetLivingEnemies())
        {
            if (!unit.IsInSmoke() && !IsBlackBlocked(unit))
                _groundTargets.Add((Vector3.Distance(eye, unit.GetPlayerPosition()), unit));
        }

        _groundTargets.Sort(static (a, b) => a.Distance.CompareTo(b.Distance));
        return _groundTargets;
    }

    protected bool IsInRange(BaseInitSystem unit) => Vector3.Distance(Army.GetPlayerPosition(), unit.GetPlayerPosition()) <= AttackRange;

    protected bool CanSee(BaseInitSystem unit) => IsInSight(Army.GetPlayerPosition(), unit.GetPlayerPosition());

    protected BaseInitSystem? FindVisibleGroundTarget()
    {
        foreach ((float distance, BaseInitSystem unit) in RefreshGroundTargets())
        {
            if (distance <= AttackRange && (distance <= SelfDefenceRange || BotTargetManager.Instance.CanAttack(unit)) && CanSee(unit))
                return unit;
        }

        return null;
    }

    /// <summary>Moves the soldier along his path, or stops him.</summary>
    protected void DriveMovement() => Bot.SetMoveDirection(PathFollower.GetDesiredMoveDirection(Army.GetPosition()));

    /// <summary>Fires in bursts while the weapon bears on the target and has a clear line to it. Returns whether both hold.</summary>
    protected bool FireAtTarget(BaseInitSystem target)
    {
        ArmyWeapon weapon = Bot.CurrentWeapon;
        Transform muzzle = weapon.ffPoint!;
        bool bears = Turn.Between(muzzle.Forward, Bot.AimPointFor(target) - muzzle.Position) < FireConeAngle && IsInSight(muzzle.Position, target.GetPlayerPosition());
        Bot.IsTriggerHeld = bears && !(Bot.IsTriggerHeld && weapon.ContinuouslyUsedTimes >= BurstLength);
        if (weapon.IsEmpty())
            weapon.ForceReload();
        return bears;
    }

    protected float LevelDistanceTo(Vector3 position) => ((position - Army.GetPosition()) with { Y = 0 }).Length();

    private static bool IsInSight(Vector3 from, Vector3 to) => !RayUtil.Linecast(from, to, SceneLayers.ViewMasks);
}
