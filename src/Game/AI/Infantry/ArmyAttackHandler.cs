namespace Vantrel.Core.FPS;

/// <summary>Attack task of a soldier: he stands still and shoots at an enemy in sight.</summary>
public sealed class ArmyAttackHandler : AbstractArmyTaskHandler, IBotTargetProvider
{
    /// <summary>After this many seconds without a clear shot a soldier gives an enemy up, and ignores it for this long.</summary>
    private const float NoAttackMaxTime = 25, BlockCoolTime = 5;

    /// <summary>After this many seconds without a clear shot, a soldier prefers another enemy in sight.</summary>
    private const float NoShotTimeout = 8;

    /// <summary>Enemies within this distance, in metres, are more urgent than farther ones.</summary>
    private const float NearEnemy = 100;

    private (BaseInitSystem? Target, float Time) _setAside;
    private float _unAttackTime;

    /// <summary>The present target. Setting it also registers the soldier as its attacker.</summary>
    private BaseInitSystem? Target
    {
        get;
        set
        {
            _unAttackTime = 0;
            if (field != value && BotTargetManager.IsValid)
            {
                BotTargetManager.Instance.Unregister(field);
                BotTargetManager.Instance.Register(value);
            }

            field = value;
        }
    }

    public override Type GetHandlerTaskType() => typeof(AttackBotTask);

    public override float GetTaskWeight()
    {
        if (Target is not { IsDestroyed: false } || Target.IsInSmoke() || !IsInRange(Target))
            Target = FindVisibleGroundTarget();
        else if (_unAttackTime > NoShotTimeout && FindVisibleGroundTarget() is { } other && other != Target)
            Target = other;
        if (_unAttackTime > NoAttackMaxTime)
            (_setAside, Target) = ((Target, GameTime.Now), null);
        return Target is null ? 0 : DistanceToTarget() < NearEnemy ? 1.5f : 0.75f;
    }

    public override void Enter() => PathFollower.IsStopped = true;

    public override void Update(float deltaTime)
    {
        if (Target is not { IsDestroyed: false })
            return;

        Bot.SetMoveDirection(Vector3.Zero);
        _unAttackTime = FireAtTarget(Target) ? 0 : _unAttackTime + deltaTime;
    }

    public override void Exit()
    {
        PathFollower.IsStopped = false;
        Target = null;
        Bot.IsTriggerHeld = false;
    }

    public override void OnAttacked(BaseInitSystem attacker)
    {
        if (attacker.IsAlive && IsInRange(attacker) && !IsBlackBlocked(attacker))
            Target = attacker;
    }

    public BaseInitSystem? GetCurrentTarget() => Target;

    public override string GetDebugLabel() => $"Attack → {Target?.PlayerName ?? "-"} ({DistanceToTarget():F0}m)";

    public override void OnRecycled()
    {
        base.OnRecycled();
        (Target, _setAside) = (null, default);
    }

    protected override bool IsBlackBlocked(BaseInitSystem target) => target == _setAside.Target && GameTime.Now - _setAside.Time <= BlockCoolTime;

    private float DistanceToTarget() => Target is null ? 0 : Vector3.Distance(Army.GetPosition(), Target.GetPosition());
}
