/*
 * Carries the soldier through the air by a small state machine nested in the movement one. OnEnter
 * sets the starting velocity and picks the branch: a buffered jump goes through StartJump to
 * JumpUp, a step over an edge straight to JumpFall. OnUpdate advances the stages, and in the frame
 * that reaches JumpEnd it fires JumpExit instead of moving him. The horizontal velocity is kept
 * here between frames, the vertical speed in the physics controller.
 */
namespace Vantrel.Core.FPS;

/// <summary>The soldier is in the air: after a jump, or after a step over an edge, which still allows a jump for a moment.</summary>
public sealed class ArmyJumpState : ArmyMoveStateBase
{
    private readonly TriggerFSM<EJumpStage, EJumpTrigger> _subFsm = new();
    private Vector3 _horizontalVelocity;
    private float _coyoteTimer;
    private bool _jumpApplied;

    public enum EJumpStage { Idle = 0, StartJump = 1, JumpUp = 2, JumpFall = 3, JumpEnd = 4 }

    public enum EJumpTrigger { Start = 0, ToUp = 1, ToFall = 2, ToEnd = 3 }

    public override EArmyMoveState StateId => EArmyMoveState.Jump;

    public override void OnEnter(EArmyMoveState prevState)
    {
        _jumpApplied = false;
        _horizontalVelocity = LevelVelocity;
        // From a standstill with input held, he starts at forwardSpeed in whichever direction is
        // pressed, also sideways or backwards.
        if (_horizontalVelocity.LengthSquared() < ArmyMovementFSM.DeadZone && !fsm.NoMoveInput())
            _horizontalVelocity = GetMoveDirection(MoveInput) * config.forwardSpeed;

        bool hasJumped = fsm.JumpBuffer.Consume();
        _coyoteTimer = hasJumped ? 0 : config.jump.coyoteTime;
        _subFsm.Start(EJumpStage.Idle);
        _subFsm.Fire(hasJumped ? EJumpTrigger.Start : EJumpTrigger.ToFall);
    }

    public override void OnUpdate(float deltaTime)
    {
        if (_subFsm.CurrentStateId == EJumpStage.JumpFall)
            UpdateJumpFall(deltaTime);
        else if (_subFsm.CurrentStateId == EJumpStage.JumpUp && physics.VerticalSpeed <= 0)
            _subFsm.Fire(EJumpTrigger.ToFall);

        if (_subFsm.CurrentStateId == EJumpStage.JumpEnd)
            Fire(EMoveTrigger.JumpExit);
        else
            ApplyAirMovement(deltaTime);
    }

    protected override void OnInit()
    {
        var idle = _subFsm.AddState(EJumpStage.Idle);
        idle.TransitionTo(EJumpStage.StartJump).On(EJumpTrigger.Start);
        idle.TransitionTo(EJumpStage.JumpFall).On(EJumpTrigger.ToFall);

        var start = _subFsm.AddState(EJumpStage.StartJump);
        start.EnterAction = OnStartJumpEnter;
        start.TransitionTo(EJumpStage.JumpUp).On(EJumpTrigger.ToUp);

        _subFsm.AddState(EJumpStage.JumpUp).TransitionTo(EJumpStage.JumpFall).On(EJumpTrigger.ToFall);

        var fall = _subFsm.AddState(EJumpStage.JumpFall);
        fall.TransitionTo(EJumpStage.JumpEnd).On(EJumpTrigger.ToEnd);
        fall.TransitionTo(EJumpStage.StartJump).On(EJumpTrigger.Start).If(() => !_jumpApplied);

        _subFsm.AddState(EJumpStage.JumpEnd);
    }

    private void OnStartJumpEnter(EJumpStage previous)
    {
        // Launch speed that just reaches the height, v = √(2gh): gravity 20 and height 1.6 would
        // give √64 = 8.
        physics.VerticalSpeed = MathF.Sqrt(2 * config.gravity * config.jump.height);
        _jumpApplied = true;
        _subFsm.Fire(EJumpTrigger.ToUp);
    }

    private void UpdateJumpFall(float deltaTime)
    {
        // Tested before the frame's time is deducted: 0.1 s with frames of 0.04 s allows a jump in
        // three frames, at 0.1, 0.06 and 0.02. Once it is false, the buffer is not consumed here.
        bool mayStillJump = _coyoteTimer > 0 && !_jumpApplied;
        _coyoteTimer -= deltaTime;
        if (mayStillJump && fsm.JumpBuffer.Consume())
            _subFsm.Fire(EJumpTrigger.Start);
        else if (physics.IsGrounded)
            _subFsm.Fire(EJumpTrigger.ToEnd);
    }

    private void ApplyAirMovement(float deltaTime)
    {
        // Without input, the velocity carries on unchanged, and even a speed above runSpeed is not
        // capped until he steers.
        if (!fsm.NoMoveInput())
        {
            _horizontalVelocity += GetMoveDirection(MoveInput) * (config.acceleration * config.airControl * deltaTime);
            if (_horizontalVelocity.Length() > config.runSpeed)
                _horizontalVelocity = Vector3.Normalize(_horizontalVelocity) * config.runSpeed;
        }

        physics.SetHorizontalMove(_horizontalVelocity * deltaTime);
    }
}
