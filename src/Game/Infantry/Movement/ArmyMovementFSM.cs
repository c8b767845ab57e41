/*
 * Decides how a soldier moves: requests and input become triggers, a table of transitions picks
 * the next state, and that state's object moves the capsule. Initialize must come first, since it
 * builds the table and enters Idle. In a frame, Update lets the current state set a horizontal
 * move on Physics, whose Simulate then carries it out, and SyncPlayerData publishes the velocity
 * that results. Triggers also arrive outside Update, as when the physics reports a fall off an
 * edge. After a change, OnStateChanged brings the activities in PlayerData into line with the new
 * state.
 */
namespace Vantrel.Core.FPS;

public enum EArmyMoveState { Idle = 0, Walk = 1, Run = 2, Jump = 3, Crouch = 4, Slide = 5, Dead = 7 }

public enum EMoveTrigger
{
    WalkEnter = 0, WalkExit = 1, RunEnter = 2, RunExit = 3, CrouchEnter = 4, CrouchExit = 5, SlideExit = 6,
    JumpEnter = 7, JumpExit = 8, FallEnter = 9, DeadEnter = 10, DeadExit = 11
}

/// <summary>State machine of a soldier's movement, for player and bots alike.</summary>
public sealed class ArmyMovementFSM
{
    /// <summary>Inputs with a smaller squared length count as zero.</summary>
    public const float DeadZone = 0.01f;

    /// <summary>Maximum number of state updates in a frame: after a change, the new state moves the soldier in the same frame.</summary>
    private const int MAX_CHAINED_UPDATES = 4;
    private const float BufferTime = 0.15f;
    private const float StepLength = 1.8f, MinStepSpeed = 0.1f;

    private readonly Dictionary<EArmyMoveState, ArmyMoveStateBase> _stateInstances = [];
    private readonly TriggerFSM<EArmyMoveState, EMoveTrigger> _fsm = new();
    /// <summary>
    /// Set by the EnterAction of the state being entered, so it is null until Initialize has
    /// entered Idle.
    /// </summary>
    private ArmyMoveStateBase _currentInstance = null!;
    /// <summary>
    /// Counts changes instead of comparing states, so that Update also notices a change from Jump
    /// to Jump.
    /// </summary>
    private int _transitionVersion;

    /// <summary>Raised with the old state, the new one, and the trigger.</summary>
    public event Action<EArmyMoveState, EArmyMoveState, EMoveTrigger>? MoveStateChanged;

    public ArmyMovementConfig Config { get; private set; } = null!;
    public ArmyPhysicsController Physics { get; private set; } = null!;
    public ArmyPlayerData PlayerData { get; private set; } = null!;

    /// <summary>A crouch that was requested in the air, for a slide or a crouch on landing.</summary>
    public BufferedInput SlideBuffer { get; } = new(BufferTime);
    public BufferedInput JumpBuffer { get; } = new(BufferTime);
    /// <summary>
    /// Starts far enough in the past for CanSlide to hold at time 0: 0 - (-10) = 10, which exceeds
    /// the cooldown of 0.5.
    /// </summary>
    public float LastSlideTime { get; set; } = -10;
    public bool WantsRun { get; private set; }
    public EArmyMoveState CurrentStateId => _fsm.CurrentStateId;
    public EArmyMoveState PreviousStateId => _fsm.PreviousStateId;

    /// <summary>
    /// Call once, as it adds event handlers. The states receive the three objects in BuildStates,
    /// so these are assigned first, and the physics must record the standing height before a state
    /// can change it. Start raises no change event: listeners are not told of the first Idle.
    /// </summary>
    public void Initialize(ArmyPlayerData playerData, ArmyPhysicsController physics, ArmyMovementConfig config)
    {
        (PlayerData, Physics, Config) = (playerData, physics, config);
        physics.Initialize(config.gravity);
        BuildStates();
        _fsm.OnStateChanged += OnStateChanged;
        physics.OnFellOffEdge += () => Fire(EMoveTrigger.FallEnter);
        _fsm.Start(EArmyMoveState.Idle);
    }

    public bool NoMoveInput() => PlayerData.MoveInput.Get().LengthSquared() < DeadZone;
    /// <summary>
    /// Sideways input (Y = 0) still allows a run, backward input does not.
    /// </summary>
    public bool CanRun() => PlayerData is { Aim.Active: false, Fire.Active: false, Reload.Active: false } && PlayerData.MoveInput.Get().Y >= 0 && !NoMoveInput();
    public bool WantsRunNow() => WantsRun && CanRun();
    public bool CanSlide() => GameTime.Now - LastSlideTime > Config.slide.cooldown;
    public bool CanStandUp() => !IsBlockedAbove();
    /// <summary>
    /// At full height there is no growth to test, so the result is false without a cast.
    /// </summary>
    public bool IsBlockedAbove() => Physics.HasObstacleAbove(Physics.DefaultHeight, Config.groundMask);

    public T? GetState<T>(EArmyMoveState stateId) where T : ArmyMoveStateBase => _stateInstances.GetValueOrDefault(stateId) as T;

    /// <summary>
    /// True also for a trigger that is only queued because another is being handled, so the state
    /// need not have changed yet. False means that no transition matched with its conditions met.
    /// </summary>
    public bool Fire(EMoveTrigger trigger) => _fsm.Fire(trigger);

    public void SetWantsRun(bool value) => WantsRun = value;

    /// <summary>Requests a change of the movement. In the air, the request is buffered for a moment, in case the soldier lands.</summary>
    public void RequestJump()
    {
        // Recorded before the trigger is fired, so that a state entered by it already finds the
        // buffer active.
        JumpBuffer.Press();
        Fire(EMoveTrigger.JumpEnter);
    }

    /// <inheritdoc cref="RequestJump"/>
    public void ToggleCrouch()
    {
        // Under an obstacle, CrouchExit finds no valid transition and he stays crouched; that
        // press is not buffered. In Jump, which has no transition on CrouchEnter, Fire returns
        // false and the press goes into SlideBuffer.
        if (CurrentStateId == EArmyMoveState.Slide)
            Fire(EMoveTrigger.SlideExit);
        else if (CurrentStateId == EArmyMoveState.Crouch)
            Fire(EMoveTrigger.CrouchExit);
        else if (!Fire(EMoveTrigger.CrouchEnter))
            SlideBuffer.Press();
    }

    public void Update(float dt)
    {
        if (!PlayerData.CanControl)
        {
            // Cleared before the state reads them, so that a run ends in this very frame: Run
            // fires RunExit, NoMoveInput leads to Idle, and Idle sets a move of zero.
            PlayerData.MoveInput.Set(Vector2.Zero);
            WantsRun = false;
        }

        for (int round = 0; round < MAX_CHAINED_UPDATES; round++)
        {
            // An unchanged version means that the state has kept control and its move stands.
            // Otherwise the new state has its turn with the same dt: from Idle with walking input,
            // the first round fires WalkEnter and the second takes the first stride.
            int version = _transitionVersion;
            _currentInstance.OnUpdate(dt);
            if (version == _transitionVersion)
                return;
        }
    }

    public void FixedUpdate(float dt) => _currentInstance.OnFixedUpdate(dt);

    public void OnColliderHit(in ControllerHit hit) => _currentInstance.OnColliderHit(hit);

    /// <summary>Publishes the result of this frame's move.</summary>
    public void SyncPlayerData()
    {
        PlayerData.Velocity.Set(Physics.Velocity);
        PlayerData.IsGrounded.Set(Physics.IsGrounded);
        float speed = (Physics.Velocity with { Y = 0 }).Length();
        // A phase from 0 up to 1 that advances by one per StepLength: at 3.6 m/s, 3.6 / 1.8 = 2
        // cycles a second. It restarts at 0 when he stands or is in the air.
        PlayerData.MoveCycle.Set(speed > MinStepSpeed && Physics.IsGrounded ? (PlayerData.MoveCycle.Get() + speed / StepLength * GameTime.Delta) % 1 : 0);
    }

    private void BuildStates()
    {
        // Tried before the states' own transitions. Among those, the first that fits wins, so an
        // unconditional one must come after the conditional ones for the same trigger.
        _fsm.AddGlobalTransition(EArmyMoveState.Dead).On(EMoveTrigger.DeadEnter).WithPriority(100);

        var idle = RegisterState(new ArmyIdleState());
        idle.TransitionTo(EArmyMoveState.Run).On(EMoveTrigger.RunEnter).If(CanRun);
        idle.TransitionTo(EArmyMoveState.Walk).On(EMoveTrigger.WalkEnter);
        idle.TransitionTo(EArmyMoveState.Jump).On(EMoveTrigger.JumpEnter, EMoveTrigger.FallEnter);
        idle.TransitionTo(EArmyMoveState.Crouch).On(EMoveTrigger.CrouchEnter);

        var walk = RegisterState(new ArmyWalkState());
        walk.TransitionTo(EArmyMoveState.Idle).On(EMoveTrigger.WalkExit);
        walk.TransitionTo(EArmyMoveState.Run).On(EMoveTrigger.RunEnter).If(CanRun);
        walk.TransitionTo(EArmyMoveState.Jump).On(EMoveTrigger.JumpEnter, EMoveTrigger.FallEnter);
        walk.TransitionTo(EArmyMoveState.Crouch).On(EMoveTrigger.CrouchEnter);

        var run = RegisterState(new ArmyRunState());
        run.TransitionTo(EArmyMoveState.Idle).On(EMoveTrigger.RunExit).If(NoMoveInput);
        run.TransitionTo(EArmyMoveState.Walk).On(EMoveTrigger.RunExit);
        run.TransitionTo(EArmyMoveState.Jump).On(EMoveTrigger.JumpEnter, EMoveTrigger.FallEnter);
        // Until the slide's cooldown is over, this fails and the same trigger leads to Crouch
        // below.
        run.TransitionTo(EArmyMoveState.Slide).On(EMoveTrigger.CrouchEnter).If(CanSlide);
        run.TransitionTo(EArmyMoveState.Crouch).On(EMoveTrigger.CrouchEnter);

        var jump = RegisterState(new ArmyJumpState());
        // Comes first, so a jump pressed 0.1 s before landing beats a buffered crouch. The press
        // is only read here, not consumed.
        jump.TransitionTo(EArmyMoveState.Jump).On(EMoveTrigger.JumpExit).If(() => JumpBuffer.IsActive);
        // Consume must be the last condition, because it clears the buffer even if the transition
        // then fails. If he does not want to run, WantsRunNow fails first, and the press is left
        // for the crouch below.
        jump.TransitionTo(EArmyMoveState.Slide).On(EMoveTrigger.JumpExit).If(CanSlide).If(WantsRunNow).If(SlideBuffer.Consume);
        jump.TransitionTo(EArmyMoveState.Crouch).On(EMoveTrigger.JumpExit).If(SlideBuffer.Consume);
        jump.TransitionTo(EArmyMoveState.Run).On(EMoveTrigger.JumpExit).If(WantsRunNow);
        jump.TransitionTo(EArmyMoveState.Idle).On(EMoveTrigger.JumpExit).If(NoMoveInput);
        jump.TransitionTo(EArmyMoveState.Walk).On(EMoveTrigger.JumpExit);

        var crouch = RegisterState(new ArmyCrouchState());
        crouch.TransitionTo(EArmyMoveState.Run).On(EMoveTrigger.RunEnter).If(CanRun).If(CanStandUp);
        crouch.TransitionTo(EArmyMoveState.Idle).On(EMoveTrigger.CrouchExit).If(NoMoveInput).If(CanStandUp);
        crouch.TransitionTo(EArmyMoveState.Walk).On(EMoveTrigger.CrouchExit).If(CanStandUp);
        crouch.TransitionTo(EArmyMoveState.Jump).On(EMoveTrigger.JumpEnter, EMoveTrigger.FallEnter).If(CanStandUp);

        var slide = RegisterState(new ArmySlideState());
        // Must stay first: the next three transitions do not check for headroom themselves.
        slide.TransitionTo(EArmyMoveState.Crouch).On(EMoveTrigger.SlideExit).If(IsBlockedAbove);
        slide.TransitionTo(EArmyMoveState.Run).On(EMoveTrigger.SlideExit).If(WantsRunNow);
        slide.TransitionTo(EArmyMoveState.Idle).On(EMoveTrigger.SlideExit).If(NoMoveInput);
        slide.TransitionTo(EArmyMoveState.Walk).On(EMoveTrigger.SlideExit);
        slide.TransitionTo(EArmyMoveState.Jump).On(EMoveTrigger.JumpEnter, EMoveTrigger.FallEnter).If(CanStandUp);

        RegisterState(new ArmyDeadState()).TransitionTo(EArmyMoveState.Idle).On(EMoveTrigger.DeadExit);
    }

    private FsmState<EArmyMoveState, EMoveTrigger> RegisterState(ArmyMoveStateBase instance)
    {
        instance.Init(this, PlayerData, Physics, Config);
        _stateInstances[instance.StateId] = instance;
        FsmState<EArmyMoveState, EMoveTrigger> state = _fsm.AddState(instance.StateId);
        // Switches the instance before OnEnter, so that updates and collider hits go to the state
        // that the machine is in.
        state.EnterAction = previous => (_currentInstance = instance).OnEnter(previous);
        state.ExitAction = instance.OnExit;
        return state;
    }

    /// <summary>
    /// Runs after OnEnter of the new state. Stopping the activities first leaves just those of the
    /// new state active, and restarts Jump when one jump follows another.
    /// </summary>
    private void OnStateChanged(EArmyMoveState from, EArmyMoveState to, EMoveTrigger trigger)
    {
        _transitionVersion++;
        foreach (ArmyActivity gait in (ReadOnlySpan<ArmyActivity>)[PlayerData.Walk, PlayerData.Run, PlayerData.Crouch, PlayerData.Jump, PlayerData.Slide])
            gait.ForceStop();

        ArmyActivity? begun = to switch
        {
            EArmyMoveState.Walk => PlayerData.Walk,
            EArmyMoveState.Run => PlayerData.Run,
            EArmyMoveState.Jump => PlayerData.Jump,
            EArmyMoveState.Crouch or EArmyMoveState.Slide => PlayerData.Crouch,
            _ => null
        };
        begun?.ForceStart();
        // A slide counts as a crouch too, so both activities run. Idle and Dead start none.
        if (to == EArmyMoveState.Slide)
            PlayerData.Slide.ForceStart();
        // Raised last, so that listeners find the activities up to date.
        MoveStateChanged?.Invoke(from, to, trigger);
    }
}
