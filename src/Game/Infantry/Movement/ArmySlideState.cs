namespace Vantrel.Core.FPS;

/// <summary>A slide out of a run or a jump: faster than running at first, then slowing down, in a straight line.</summary>
public sealed class ArmySlideState : ArmyMoveStateBase
{
    /// <summary>Distance of the two points between which the slope is measured.</summary>
    private const float kProbeStep = 0.05f;

    /// <summary>Contacts up to this height in metres are floor. Obstacles do not slow the slide at this angle or more (0° is head-on).</summary>
    private const float FloorHeight = 0.2f, GrazingAngle = 60;

    private Vector3 _slideDir;
    private float _slideSpeed;
    private float _hitDeceleration;
    private bool _sprintReleased;

    public override EArmyMoveState StateId => EArmyMoveState.Slide;

    private ArmyMovementConfig.SlideConfig Slide => config.slide;
    private Transform Body => physics.Controller.Transform;

    public override void OnEnter(EArmyMoveState prevState)
    {
        fsm.LastSlideTime = GameTime.Now;
        _hitDeceleration = 0;
        _sprintReleased = !fsm.WantsRun;
        physics.SetHeight(config.crouchHeight);
        _slideDir = fsm.NoMoveInput() ? VectorMath.NormalizeOrZero(LevelVelocity) : GetMoveDirection(MoveInput);
        if (_slideDir == Vector3.Zero)
            _slideDir = Body.Forward;
        _slideSpeed = config.runSpeed * Slide.speedFactor;
    }

    public override void OnExit(EArmyMoveState nextState)
    {
        if (nextState != EArmyMoveState.Crouch)
            physics.SetHeight(physics.DefaultHeight);
    }

    public override void OnUpdate(float deltaTime)
    {
        // The key that began the run may stay pressed: it ends the slide only when it is pressed again.
        _sprintReleased |= !fsm.WantsRun;
        bool runsAgain = _sprintReleased && fsm.WantsRun && !fsm.NoMoveInput();
        if (_slideSpeed < Slide.exitSpeed || GameTime.Now - fsm.LastSlideTime > Slide.maxDuration || runsAgain)
        {
            Fire(EMoveTrigger.SlideExit);
            return;
        }

        _slideSpeed = MathF.Max(0, _slideSpeed + (_hitDeceleration + CalcGradientAcceleration() + Slide.baseDeceleration) * deltaTime);
        _hitDeceleration = 0;
        physics.SetHorizontalMove(_slideDir * (_slideSpeed * deltaTime));
        if (physics.IsGrounded)
            physics.VerticalSpeed = MathF.Min(physics.VerticalSpeed, Slide.groundPress);
    }

    public override void OnColliderHit(in ControllerHit hit)
    {
        float angle = Turn.Between(_slideDir, -hit.Normal);
        if (hit.Point.Y - Body.Position.Y > FloorHeight && angle < GrazingAngle)
            _hitDeceleration = Slide.hitFactor * (1 - angle / GrazingAngle);
    }

    private float CalcGradientAcceleration()
    {
        var ground = new QueryParameters { LayerMask = config.groundMask, Triggers = TriggerMode.Ignore };
        Vector3 feet = Body.Position;
        if (!Physics.Raycast(feet + Vector3.UnitY * 0.2f, -Vector3.UnitY, out RayHit below, 100, ground) ||
            !Physics.Raycast(feet + Vector3.UnitY * 0.4f + _slideDir * kProbeStep, -Vector3.UnitY, out RayHit ahead, 0.5f, ground))
            return 0;

        float angle = MathF.Atan2(ahead.Point.Y - below.Point.Y, kProbeStep) * Turn.ToDegrees;
        if (MathF.Abs(angle) < Slide.deadZone)
            return 0;
        return Math.Clamp(MathF.Min(MathF.Abs(angle), Slide.maxGradient) / 90, 0, 1) * (angle < 0 ? Slide.downhillFactor : Slide.uphillFactor);
    }
}
