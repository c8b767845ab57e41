namespace Vantrel.Core;

/// <summary>
/// Occlusion culling of units behind terrain or buildings. Visible units are checked again after some seconds,
/// hidden ones soon, and near ones sooner. The camera's direction is ignored, since it turns too quickly.
/// </summary>
public sealed class VehicleOcclusionPlugin : GameModePlugin
{
    private const float FirstCheckDelay = 0.25f, VisibleRecheckInterval = 5, PausedInterval = 0.1f;

    /// <summary>Metres in one frame that count as a cut of the camera. At 60 frames a second, no vehicle moves it so fast.</summary>
    private const float Jump = 10;

    /// <summary>
    /// Limits of the distance bands in metres, and the recheck interval of hidden units in each band, in seconds. Units nearer than the
    /// first limit are always drawn.
    /// </summary>
    private static readonly float[] DistanceBands = [20, 80, 150, 200, 400, 600];
    private static readonly float[] HiddenRecheckIntervals = [0.15f, 0.15f, 0.2f, 0.2f, 0.35f, 0.45f, 0.75f];

    private readonly List<IOcclusionCullTarget> _targets = [];
    private Vector3 _lastEye;
    private float _pausedSeconds;

    /// <summary>The instance of the running mode; null if there is none. Units register with it.</summary>
    public static VehicleOcclusionPlugin? Instance { get; private set; }

    public void Register(IOcclusionCullTarget target)
    {
        if (target.CullingIndex >= 0)
            return;

        target.CullingIndex = _targets.Count;
        target.NextCheckTime = GameTime.Now + FirstCheckDelay;
        _targets.Add(target);
    }

    public void Unregister(IOcclusionCullTarget target)
    {
        if (target.CullingIndex < 0)
            return;

        // Move the last target to the index of the removed one.
        IOcclusionCullTarget last = _targets[^1];
        last.CullingIndex = target.CullingIndex;
        last.NextCheckTime = MathF.Max(last.NextCheckTime, GameTime.Now + FirstCheckDelay);
        _targets[target.CullingIndex] = last;
        _targets.RemoveAt(_targets.Count - 1);
        target.CullingIndex = -1;
    }

    public override void Update(float deltaTime)
    {
        // In slow motion the camera may cut at any moment, so check all targets.
        if (IsRunning && CamManager.Instance.GetGameCamera() is { } camera)
            Check(camera.Transform.Position, isAll: TimeScaleManager.Instance.IsTimeScaleModified());
    }

    /// <summary>
    /// Checks all units at once after a cut of the camera, so that visible ones are drawn in the first frame.
    /// Also checks them during a pause, when <see cref="Update"/> is not called but a free camera can still move.
    /// </summary>
    public override void LateUpdate()
    {
        if (CamManager.Instance.GetGameCamera() is not { } camera)
            return;

        Vector3 eye = camera.Transform.Position;
        bool hasJumped = Vector3.Distance(eye, _lastEye) > Jump;
        _lastEye = eye;
        _pausedSeconds = GameTime.Scale > 0 ? 0 : _pausedSeconds + GameTime.RealDelta;
        if (!hasJumped && _pausedSeconds < PausedInterval)
            return;

        _pausedSeconds = 0;
        Check(eye, isAll: true);
    }

    protected override void OnStart() => Instance = this;

    protected override void OnStop()
    {
        foreach (IOcclusionCullTarget target in _targets)
            target.CullingIndex = -1;
        _targets.Clear();
        if (Instance == this)
            Instance = null;
    }

    private void Check(Vector3 eye, bool isAll)
    {
        foreach (IOcclusionCullTarget target in _targets.Where(target => isAll || target.NextCheckTime <= GameTime.Now).ToArray())
        {
            float distance = Vector3.Distance(eye, target.CenterTransform!.Position) - target.BoundingRadius;
            int band = DistanceBands.Count(end => distance > end);
            bool isVisible = band == 0 || IsVisible(eye, target);
            target.NextCheckTime = GameTime.Now + (isVisible ? VisibleRecheckInterval : HiddenRecheckIntervals[band]);
            target.ApplyVisibility(isVisible);
        }
    }

    private static bool IsVisible(Vector3 eye, IOcclusionCullTarget target)
    {
        if (!IsBlocked(eye, target.ViewPoints[target.ProbeViewPointIndex].position))
            return true;

        for (int i = 0; i < target.ViewPoints.Count; i++)
        {
            if (i != target.ProbeViewPointIndex && !IsBlocked(eye, target.ViewPoints[i].position))
                return true;
        }

        return false;
    }

    private static bool IsBlocked(Vector3 eye, Vector3 point) => Physics.Linecast(eye, point, SceneLayers.NonWaterEnvironmentMasks);
}
