using Vantrel.Core.Interface;

namespace Vantrel.Core.FPS;

/// <summary>Controller of a soldier whom the local player does not control. His tasks decide four times a second; the controller acts in every frame.</summary>
public sealed class ArmyBotController : GameComponent, IController, IBotController, IArmyPawnBehavior, IBotPathProvider, IBotTargetProvider
{
    /// <summary>Distance of the aim point without an enemy.</summary>
    private const float IdleAimDistance = 20;

    /// <summary>Maximum angle between a soldier's body and the enemy that he aims at, in degrees.</summary>
    private const float MaxTwistDegrees = 90;

    private ArmyBotTaskLogic? _taskLogic;
    private bool _hasStoodUp;

    public BattleArmyPawn? ArmyPawn { get; set; }
    public IPawn? Pawn => ArmyPawn;
    public bool IsPlayerController => false;

    /// <summary>Leads the soldier along his path; null while the bot controls none.</summary>
    public ArmyPathFollower? PathFollower { get; private set; }
    public ArmyWeapon CurrentWeapon => Parts.driver.CurrentWeapon;

    /// <summary>Whether the soldier fires. Set by his tasks.</summary>
    public bool IsTriggerHeld { get; set; }

    /// <summary>
    /// Direction of the soldier's body: along his path, or towards his enemy. On a path that leads away from the enemy, he
    /// turns no farther than he can still aim.
    /// </summary>
    public float? BodyTargetYaw
    {
        get
        {
            Vector3 here = transform!.Position, direction = PathFollower!.GetDesiredMoveDirection(here);
            float? wayYaw = direction != Vector3.Zero ? YawOf(direction) : null;
            if (Enemy is not { } enemy || enemy.GetPosition() - here is var toEnemy && (toEnemy with { Y = 0 }).LengthSquared() < 0.01f)
                return wayYaw;

            float yaw = YawOf(toEnemy);
            return yaw + Math.Clamp(Turn.Delta(yaw, wayYaw ?? yaw), -MaxTwistDegrees, MaxTwistDegrees);
        }
    }

    public Vector3? AimTarget => Enemy is { } enemy ? AimPointFor(enemy) : ArmyPawn!.ArmySystem.GetPlayerPosition() + transform!.Forward * IdleAimDistance;

    IPawn? IPawnBehavior.Pawn { set => ArmyPawn = (BattleArmyPawn?)value; }

    private ArmyComponentContainer Parts => ArmyPawn!.Container;

    /// <summary>The task checks its target only four times a second; the target may have died since.</summary>
    private BaseInitSystem? Enemy => GetCurrentTarget() is { IsAlive: true } target && target.Exists() ? target : null;

    public static float YawOf(Vector3 direction) => MathF.Atan2(direction.X, direction.Z) * Turn.ToDegrees;

    public void Possess(IPawn pawn)
    {
        if (pawn is BattleArmyPawn soldier)
            soldier.PossessedBy(this);
        else
            GameLog.Error(LogModule.Battle, "ArmyBotController can only possess a BattleArmyPawn.");
    }

    public void UnPossess() => ArmyPawn?.UnPossessed();

    public TeamManager.Team GetTeam() => ArmyPawn?.ArmySystem.OwnerTeam ?? TeamManager.Team.red;
    public BaseInitSystem? GetCurrentTarget() => _taskLogic?.GetContainer()?.GetCurrentTarget();
    public ReadOnlySpan<Vector3> GetPathWaypoints() => PathFollower is { } follower ? follower.Waypoints : [];
    public Vector3 GetPathDestination() => PathFollower?.Destination ?? Vector3.Zero;

    public override void OnActivate()
    {
        base.OnActivate();
        PathFollower = new ArmyPathFollower(ArmyPawn!.ArmySystem);
        _taskLogic = AddChild<ArmyBotTaskLogic, ArmyBotTaskLogicConfig>(new() { armyInitSystem = ArmyPawn.ArmySystem });
        Parts.driver.SwitchWeapon(0);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        PathFollower!.Dispose();
        (PathFollower, _taskLogic) = (null, null);
        _hasStoodUp = IsTriggerHeld = false;
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        ArmyPawn = null;
    }

    public void Tick()
    {
        // Let the soldier stand up: a player may have left him crouching, perhaps where he cannot stand up at once.
        _hasStoodUp = _hasStoodUp || Parts.movementFSM!.CurrentStateId != EArmyMoveState.Crouch || Parts.movementFSM.Fire(EMoveTrigger.CrouchExit);
        PathFollower!.UpdateTick(GameTime.Delta);
        if (IsTriggerHeld)
            CurrentWeapon.Fire(true);
        Parts.driver.Tick(GameTime.Delta, this);
    }

    public void FixedTick() => Parts.driver.FixedTick(GameTime.Step);

    /// <summary>Lets the soldier walk in this direction until the next call, however his body turns meanwhile.</summary>
    public void SetMoveDirection(Vector3 worldDir)
    {
        Vector3 own = worldDir.LengthSquared() < ArmyMovementFSM.DeadZone ? Vector3.Zero : VectorMath.NormalizeOrZero(transform!.DirectionToLocal(worldDir) with { Y = 0 });
        Parts.playerData.MoveInput.Set(new Vector2(own.X, own.Z));
        Parts.playerData.CameraYaw.Set(YawOf(transform!.Forward));
    }

    /// <summary>The aim point for hitting an enemy, with lead and drop.</summary>
    public Vector3 AimPointFor(BaseInitSystem enemy) =>
        InterceptSolver.AimPoint(CurrentWeapon.ffPoint!.Position, CurrentWeapon.weaponData.mainPropertyData.bulletData!, enemy.GetPlayerPosition(), enemy.GetVelocity());

    public void OnPawnApplyHitDamage(IBaseFireSystem? fireOwner, long bulletUid)
    {
        if (fireOwner?.baseInitSystem is { } attacker)
            _taskLogic?.OnAttacked(attacker);
    }

    // These events only matter to players.
    public void OnDeadActionCalled(EDeadActionType deadActionType) { }
    public void SupplyAmmunition(SupplyState supplyState, float duration) { }
}
