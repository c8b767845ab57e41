/*
 * Moves a soldier on the ground frame by frame, and stops a dead one. A living state either hands
 * the physics a horizontal move or gives way to another state, which ArmyMovementFSM updates in
 * the same frame. Walking, running and crouching share Stride, whose velocity carries over between
 * frames.
 */
namespace Vantrel.Core.FPS;

public sealed class ArmyIdleState : ArmyMoveStateBase
{
    public override EArmyMoveState StateId => EArmyMoveState.Idle;

    public override void OnUpdate(float deltaTime)
    {
        if (fsm.NoMoveInput())
            physics.SetHorizontalMove(Vector3.Zero);
        else if (!TryRun())
            Fire(EMoveTrigger.WalkEnter);
    }
}

/// <summary>Base of the states in which a soldier walks or runs. Starts with the present speed, and smooths it towards the wanted one.</summary>
public abstract class ArmyStrideState : ArmyMoveStateBase
{
    private Vector3 _currentVelocity;

    public override void OnEnter(EArmyMoveState prevState) => _currentVelocity = LevelVelocity;

    protected void Stride(float speed, float deltaTime)
    {
        Vector3 target = GetMoveDirection(MoveInput) * (speed * playerData.MovementSpeedFactor.Get());
        // Compares the squared target speed, not the input. A crouched soldier without input keeps
        // striding, so he brakes at the damping rate.
        float rate = target.LengthSquared() > ArmyMovementFSM.DeadZone || StateId == EArmyMoveState.Run ? config.acceleration : config.damping;
        // With a rate of 15 and 0.02 s, 30% of the gap closes: from 0 towards 4.2 m/s, first 1.26,
        // then 2.142. The clamp prevents overshoot in long frames.
        _currentVelocity = Vector3.Lerp(_currentVelocity, target, Math.Clamp(rate * deltaTime, 0, 1));
        physics.SetHorizontalMove(_currentVelocity * deltaTime);
    }
}

public sealed class ArmyWalkState : ArmyStrideState
{
    public override EArmyMoveState StateId => EArmyMoveState.Walk;

    public override void OnUpdate(float deltaTime)
    {
        if (fsm.NoMoveInput())
            Fire(EMoveTrigger.WalkExit);
        else if (!TryRun())
            Stride(GetTargetSpeed(MoveInput), deltaTime);
    }
}

public sealed class ArmyRunState : ArmyStrideState
{
    public override EArmyMoveState StateId => EArmyMoveState.Run;

    public override void OnUpdate(float deltaTime)
    {
        if (fsm.WantsRunNow())
            Stride(config.runSpeed, deltaTime);
        else
            Fire(EMoveTrigger.RunExit);
    }
}

public sealed class ArmyCrouchState : ArmyStrideState
{
    public override EArmyMoveState StateId => EArmyMoveState.Crouch;

    public override void OnEnter(EArmyMoveState prevState)
    {
        physics.SetHeight(config.crouchHeight);
        base.OnEnter(prevState);
    }

    /// <summary>
    /// Does not check for headroom: the state's own transitions test CanStandUp beforehand.
    /// </summary>
    public override void OnExit(EArmyMoveState nextState) => physics.SetHeight(physics.DefaultHeight);

    public override void OnUpdate(float deltaTime)
    {
        // If he cannot run, he keeps moving crouched: 4.2 m/s becomes 4.2 * 0.48 = 2.016.
        if (!TryRun())
            Stride(GetTargetSpeed(MoveInput) * config.crouchSpeedMult, deltaTime);
    }
}

public sealed class ArmyDeadState : ArmyMoveStateBase
{
    public override EArmyMoveState StateId => EArmyMoveState.Dead;

    public override void OnEnter(EArmyMoveState prevState)
    {
        // While the controller is disabled, Simulate returns at once, so neither gravity nor moves
        // apply.
        physics.Controller.Enabled = false;
        physics.VerticalSpeed = 0;
    }
}
