namespace Vantrel.Core;

/// <summary>Root component of a character's model: its bones, face and gaze, and the controller that animates it.</summary>
public sealed class CharacterMonoComponent : SceneComponent
{
    public BaseCharacterData? characterData;
    public Animator? animator;

    /// <summary>Expressions and springs of the model; null for a plain model, which has none.</summary>
    public VrmInstance? vrm10Instance;

    private ICharacterAnimationController? _controller;
    private VrmExpressionControl? _expressionControl;
    private VrmBlinkerControl? _blinkerControl;
    private CharacterLookAtControl? _lookAtControl;

    /// <summary>Incremented whenever the model returns to the pool, so that a controller that is ready too late is dropped.</summary>
    private int _generation;

    /// <summary>Whether a controller animates the model.</summary>
    public bool isInitialized { get; private set; }

    public bool isVrmModel => vrm10Instance is not null;

    /// <summary>Whether the model is being removed, or has been removed.</summary>
    public bool IsLeaving { get => field || IsGone; private set; }

    /// <summary>Creates the controls that do not exist yet.</summary>
    public void Initialize()
    {
        if (_lookAtControl is null)
        {
            _lookAtControl = new CharacterLookAtControl(Transform, animator);
            animator?.IKRequested += OnAnimatorIK;
        }

        if (vrm10Instance is not { } face)
            return;

        _expressionControl ??= new VrmExpressionControl(face);
        _blinkerControl ??= new VrmBlinkerControl(face, _expressionControl);
    }

    /// <summary>Replaces the previous controller without disposing it. Has no effect if the model is recycled meanwhile.</summary>
    public async Task AsyncRegisterController(ICharacterAnimationController? controller)
    {
        if (controller is null)
            return;

        int life = _generation;
        AnimatorController? states = await controller.GetAnimatorController();
        if (IsGone || life != _generation)
            return;

        if (animator is not null)
        {
            animator.Controller = states;
            (animator.Culling, animator.KeepsStateWhenOff) = (controller.GetCullingMode(), controller.IsKeepAnimatorStateOnDisable());
        }

        controller.character = this;
        controller.OnControllerInit();
        _controller = controller;
        isInitialized = true;
    }

    public VrmExpressionControl? GetExpressionControl() => _expressionControl;

    public CharacterLookAtControl GetLookAtControl() => _lookAtControl ?? throw new InvalidOperationException($"'{Name}' has not been initialized.");

    public Transform? GetHumanoidBone(HumanBone bone) => animator?.GetBone(bone);

    public void OnRecycle()
    {
        _generation++;
        _controller?.DisposeController();
        _controller = null;
        _expressionControl?.Reset();
        _lookAtControl?.Reset();
        isInitialized = false;
    }

    protected override void OnFrame(float dt)
    {
        _blinkerControl?.Tick(dt);
        _expressionControl?.Tick(dt);
    }

    protected override void OnRemoved() => IsLeaving = true;

    private void OnAnimatorIK(int layerIndex)
    {
        _controller?.OnAnimatorIK(layerIndex);
        _lookAtControl!.OnAnimatorIK(layerIndex);
    }
}
