namespace Vantrel.Engine;

/// <summary>What an animator skips while no camera sees its model.</summary>
public enum AnimatorCulling { Never = 0, Bones = 1, Everything = 2 }

/// <summary>The state that a layer is in, or is passing into.</summary>
/// <param name="Time">Normalised time: 1 is the end of the state. It counts on beyond 1.</param>
/// <param name="IsFading">Whether the state before still fades out.</param>
/// <param name="Clip">The clip that plays, after all overrides; of a blend, the first.</param>
public readonly record struct AnimatorStateInfo(string Name, float Time, bool IsFading, AnimationClip? Clip = null);

/// <summary>
/// Animates the nodes below its object by a state machine that blends clips. With a <see cref="Humanoid"/> beside it, the clips of any
/// person fit, and hands, feet and head can be given goals. Works without rendering too.
/// </summary>
public sealed partial class Animator : SceneComponent
{
    public AnimatorCulling Culling;

    /// <summary>
    /// Whether the animator resumes its state after it was disabled. Otherwise it restarts, with all parameters at their initial values.
    /// </summary>
    public bool KeepsStateWhenOff;

    public float Speed = 1;

    private readonly Dictionary<string, AnimationClip> _overrides = [];
    private readonly List<ClipEvent> _events = [];
    private readonly List<IVisibleRenderer> _renderers = [];
    private AnimatorRig? _rig;
    private BlendedFootIK? _feet;

    /// <summary>
    /// Null until the animator restarts. The restart waits until something needs it: it would be in vain for a model that returns to its
    /// pool.
    /// </summary>
    private AnimatorValues? _values;
    private LayerPlayback[] _layers = [];
    private bool _hasPosed;

    /// <summary>Raised at the end of <see cref="Advance"/>, for each event of the leading clips whose moment has passed.</summary>
    public event Action<ClipEvent>? EventPassed;

    [Stored]
    public AnimatorController? Controller
    {
        get;
        set
        {
            // A pooled model gets the same controller again and again; then the bound clips stay valid.
            AnimatorRig? known = field == value ? _rig : null;
            field = value;
            _overrides.Clear();
            Rebind();
            _rig = known;
        }
    }

    /// <summary>False while the model's bones stand still because no camera sees them.</summary>
    public bool IsPosing { get; private set; } = true;

    public int LayerCount => Controller?.Layers.Count ?? 0;

    /// <summary>Constraints that are applied to every pose, after everything else.</summary>
    internal RigBuilder? Constraints { get; set; }

    private AnimatorValues Values
    {
        get
        {
            Bind();
            return _values!;
        }
    }

    public float GetFloat(AnimatorProperty parameter) => Values[parameter];
    public void SetFloat(AnimatorProperty parameter, float value) => Values[parameter] = value;
    public void SetBool(AnimatorProperty parameter, bool value) => Values[parameter] = value ? 1 : 0;
    public void SetTrigger(AnimatorProperty parameter) => Values[parameter] = 1;
    public void ResetTrigger(AnimatorProperty parameter) => Values[parameter] = 0;

    /// <summary>Jumps into a state at a normalised time. False if there is no such state or layer.</summary>
    public bool Play(string state, int layer = 0, float time = 0) => LayerAt(layer)?.Enter(state, 0, time) ?? false;

    /// <summary>Cross-fades into a state. False if there is no such state or layer.</summary>
    public bool CrossFade(string state, float seconds, int layer = 0) => LayerAt(layer)?.Enter(state, seconds, 0) ?? false;

    public AnimatorStateInfo GetState(int layer = 0) => LayerAt(layer)?.Info ?? new AnimatorStateInfo("", 0, false);

    public void SetLayerWeight(int layer, float weight) => LayerAt(layer)?.Weight = Math.Clamp(weight, 0, 1);

    /// <summary>
    /// Plays these clips in place of the controller's clips with the same names, and drops all earlier overrides. States and parameters
    /// stay as they are: a running figure keeps running.
    /// </summary>
    public void Override(IReadOnlyDictionary<string, AnimationClip> clips)
    {
        _overrides.Clear();
        foreach ((string name, AnimationClip clip) in clips)
            _overrides.Add(name, clip);
        if (_values is not null)
            BindClips(_rig!);
    }

    /// <summary>Resets the model to its rest pose, and restarts with the nodes that it has by then.</summary>
    public void Rebind()
    {
        _rig?.Rest();
        _rig?.Show();
        (_rig, _values) = (null, null);
        _hasPosed = false;
    }

    /// <summary>Advances the time. The scene does so once a frame; other code may, to get a pose at once.</summary>
    public void Advance(float dt)
    {
        Bind();
        IsPosing = Culling == AnimatorCulling.Never || !_hasPosed || IsSeen();
        if (Controller is null || !IsPosing && Culling == AnimatorCulling.Everything)
            return;

        _events.Clear();
        foreach (LayerPlayback layer in _layers)
        {
            layer.Advance(dt * Speed);
            CollectEvents(layer);
        }

        ApplyRootMotion();
        if (IsPosing)
            Pose();
        for (int i = 0; i < _events.Count; i++)
            EventPassed?.Invoke(_events[i]);
    }

    protected override void OnEnabled()
    {
        _hasPosed = false;
        Object.Host.Service<AnimationService>().Add(this);
    }

    protected override void OnDisabled()
    {
        Object.Host.Service<AnimationService>().Remove(this);
        if (!KeepsStateWhenOff)
            _values = null;
    }

    private void Bind()
    {
        if (_values is null)
            Start(_rig ??= CreateRig());
    }

    private AnimatorRig CreateRig()
    {
        _humanoid = Object.Get<Humanoid>();
        _humanoid?.Rest();
        _feet = Controller is { MixesFeet: true, Layers.Count: > 0 } ? BlendedFootIK.For(_humanoid) : null;
        _renderers.Clear();
        Object.Collect(_renderers, inactive: true);
        return new AnimatorRig(Transform, _humanoid);
    }

    private void Start(AnimatorRig rig)
    {
        AnimatorValues values = _values = new AnimatorValues(Controller?.Parameters ?? []);
        _layers = [.. (Controller?.Layers ?? []).Select(layer => new LayerPlayback(layer, values, _humanoid?.HipHeight ?? 1))];
        BindClips(rig);
    }

    private void BindClips(AnimatorRig rig)
    {
        foreach (LayerPlayback layer in _layers)
            layer.Bind(point => rig.Bind(_overrides.GetValueOrDefault(point.Clip!.Name, point.Clip), point.IsMirrored));
        foreach (LayerPlayback layer in _layers)
            layer.Mask = rig.MaskOf(layer.Layer.Mask);
    }

    private LayerPlayback? LayerAt(int layer)
    {
        Bind();
        return (uint)layer < _layers.Length ? _layers[layer] : null;
    }

    /// <summary>Always true without rendering: nothing tells what is visible then, and game rules may depend on the bones.</summary>
    private bool IsSeen()
    {
        if (_renderers.Count == 0 || !Object.Host.Service<RenderPipeline>().World.IsDrawn)
            return true;

        foreach (IVisibleRenderer renderer in _renderers)
        {
            if (renderer.IsVisible)
                return true;
        }

        return false;
    }

    /// <summary>Collects the events of the strongest clip alone: a walk blended with a turn puts each foot down once.</summary>
    private void CollectEvents(LayerPlayback layer)
    {
        WeightedClip leading = default;
        foreach (WeightedClip clip in layer.ClipWeights)
        {
            if (clip.Weight > leading.Weight)
                leading = clip;
        }

        if (leading.Weight * layer.Weight > 0)
            leading.Clip.CollectEvents(leading.From, leading.To, _events);
    }

    private void Pose()
    {
        _hasPosed = true;
        Constraints?.Undo();
        ResetIKBones();
        _rig!.Rest();
        foreach (LayerPlayback layer in _layers)
        {
            if (layer.Weight > 0)
                _rig.BlendLayer(layer);
        }

        _rig.Show();
        _feet?.Place(_layers[0].ClipWeights);
        SolveIKGoals();
        Constraints?.Apply();
    }
}
