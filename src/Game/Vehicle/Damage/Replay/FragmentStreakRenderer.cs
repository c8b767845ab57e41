namespace Vantrel.Core;

/// <summary>Renders the streaks of a burst in the model of a replay. The caller sets the time.</summary>
public sealed class FragmentStreakRenderer : SceneComponent
{
    private const float Afterglow = 0.25f;

    private static readonly ShaderProperty ReplayTime = ShaderProperty.Id("_ReplayTime"), HoldTime = ShaderProperty.Id("_HoldTime"), FadeTime = ShaderProperty.Id("_FadeTime");

    /// <summary>In seconds.</summary>
    public float holdTime = 1.4f, fadeTime = 0.8f;

    private Mesh? _mesh;
    private Transform? _root;
    private float _finishTime;

    public bool IsOrphaned => _root is not { Object: { IsGone: false, ActiveInTree: true } };

    private MeshRenderer Renderer => Object.Get<MeshRenderer>()!;

    /// <param name="burst">The streaks, in the space of the root.</param>
    /// <param name="root">The model.</param>
    /// <param name="fillerPerSegment">Maximum number of streaks added around each real one.</param>
    public void Play(FragmentBurstData burst, Transform root, int fillerPerSegment)
    {
        if (_mesh is null)
            DamageReplayRenderOrder.Validate(Renderer.Material, DamageReplayRenderOrder.FragmentStreak, zWrite: -1, DepthTest.Always);

        _mesh?.Dispose();
        Renderer.Mesh = _mesh = FragmentMeshBuilder.Build(burst, fillerPerSegment);
        _root = root;
        _finishTime = burst.segments.Select(static segment => segment.delay + segment.growDuration).DefaultIfEmpty().Max() + holdTime + fadeTime + Afterglow;
        Renderer.Overrides.Set(HoldTime, holdTime);
        Renderer.Overrides.Set(FadeTime, fadeTime);
        SetTime(0);
    }

    public void SetTime(float time)
    {
        if (_root is { Object.IsGone: false })
        {
            Transform.SetPose(_root.Position, _root.Rotation);
            Transform.LocalScale = _root.Scale;
        }

        Renderer.Overrides.Set(ReplayTime, time);
    }

    public bool IsFinished(float time) => time >= _finishTime;

    public void OnRecycled() => (_root, _finishTime) = (null, 0);

    protected override void OnRemoved() => _mesh?.Dispose();
}
