namespace Vantrel.Core.FPS;

/// <summary>Base of the movement states of a soldier. Each frame, the active one can switch to another or move him.</summary>
public abstract class ArmyMoveStateBase
{
    protected ArmyMovementFSM fsm = null!;
    protected ArmyPlayerData playerData = null!;
    protected ArmyPhysicsController physics = null!;
    protected ArmyMovementConfig config = null!;

    public abstract EArmyMoveState StateId { get; }

    protected Vector2 MoveInput => playerData.MoveInput.Get();

    /// <summary>Horizontal velocity of the last move.</summary>
    protected Vector3 LevelVelocity => physics.Velocity with { Y = 0 };

    public void Init(ArmyMovementFSM machine, ArmyPlayerData data, ArmyPhysicsController body, ArmyMovementConfig tuning)
    {
        (fsm, playerData, physics, config) = (machine, data, body, tuning);
        OnInit();
    }

    public virtual void OnEnter(EArmyMoveState prevState) { }
    public virtual void OnExit(EArmyMoveState nextState) { }
    public virtual void OnUpdate(float deltaTime) { }
    public virtual void OnFixedUpdate(float deltaTime) { }
    public virtual void OnColliderHit(in ControllerHit hit) { }

    protected virtual void OnInit() { }

    protected bool Fire(EMoveTrigger trigger) => fsm.Fire(trigger);

    protected bool TryRun() => fsm.WantsRun && Fire(EMoveTrigger.RunEnter);

    /// <summary>Converts movement input to a direction in world space: a unit vector, or zero.</summary>
    protected Vector3 GetMoveDirection(Vector2 input) =>
        VectorMath.NormalizeOrZero(Vector3.Transform(new Vector3(input.X, 0, input.Y), Turn.Euler(0, playerData.CameraYaw.Get(), 0)));

    /// <summary>The speed that the input requests. A half-tilted stick counts as much as a key.</summary>
    protected float GetTargetSpeed(Vector2 input) =>
        input.LengthSquared() < ArmyMovementFSM.DeadZone ? 0 :
        input.Y < 0 ? config.backSpeed :
        MathF.Abs(input.X) > MathF.Abs(input.Y) ? config.sideSpeed :
        config.forwardSpeed;
}
