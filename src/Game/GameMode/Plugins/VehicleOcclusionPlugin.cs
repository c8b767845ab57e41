namespace Vantrel.Core;

/// <summary>
/// Finds out which units the camera cannot see because of ground or houses. Visible ones are looked at again after some seconds,
/// hidden ones soon, and the nearer they are the sooner.
/// </summary>
public sealed class VehicleOcclusionPlugin : GameModePlugin
{
    private const float FirstCheckDelay = 0.25f, VisibleRecheckInterval = 5, PausedInterval = 0.1f;

    /// <summary>Units in these bands are tried even if they seem out of sight: they may come into it in no time.</summary>
    private const int FrustumCullBand = 3;

    /// <summary>The screen with a margin around it, in shares of its size.</summary>
    private const float ViewportMinimum = -0.2f, ViewportMaximum = 1.2f;

    private static readonly float[] DistanceBands = [20, 80, 150, 200, 400, 600];
    private static readonly float[] HiddenRecheckIntervals = [0.15f, 0.15f, 0.2f, 0.2f, 0.35f, 0.45f, 0.75f];

    private readonly List<IOcclusionCullTarget> _targets = [];
    private CullingGroup? _spheres;
    private Camera? _camera;
    private float _pausedSeconds;

    /// <summary>The one of the running mode. Units register while there is one.</summary>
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

        // The last one moves into the gap.
        IOcclusionCullTarget last = _targets[^1];
        last.CullingIndex = target.CullingIndex;
        last.NextCheckTime = MathF.Max(last.NextCheckTime, GameTime.Now + FirstCheckDelay);
        _targets[target.CullingIndex] = last;
        _targets.RemoveAt(_targets.Count - 1);
        target.CullingIndex = -1;
    }

    public override void Update(float deltaTime)
    {
        if (!IsRunning || _targets.Count == 0 || CamManager.Instance.GetGameCamera() is not { } camera)
            return;

        // The first look through another camera is not to be trusted.
        if (camera != _camera)
        {
            _camera = camera;
            _spheres = new CullingGroup(camera) { Bands = DistanceBands };
            return;
        }

        CullingGroup spheres = _spheres!;
        spheres.Clear();
        foreach (IOcclusionCullTarget target in _targets)
            spheres.Add(target.CenterTransform!.Position, target.BoundingRadius);

        // In slow motion the view may jump any moment.
        bool isAlways = TimeScaleManager.Instance.IsTimeScaleModified();
        foreach (IOcclusionCullTarget target in _targets.Where(target => isAlways || target.NextCheckTime <= GameTime.Now).ToArray())
        {
            int band = spheres.BandOf(target.CullingIndex);
            bool isVisible = band == 0 || IsNearView(camera, spheres, target, band) && IsFree(camera, target);
            target.NextCheckTime = GameTime.Now + (isVisible ? VisibleRecheckInterval : HiddenRecheckIntervals[band]);
            target.ApplyVisibility(isVisible);
        }
    }

    /// <summary>In a pause the rules do not tick, but a free camera moves.</summary>
    public override void LateUpdate()
    {
        if (GameTime.Scale > 0 || (_pausedSeconds += GameTime.RealDelta) < PausedInterval)
            return;

        _pausedSeconds = 0;
        Update(0);
    }

    protected override void OnStart() => Instance = this;

    protected override void OnStop()
    {
        foreach (IOcclusionCullTarget target in _targets)
            target.CullingIndex = -1;
        _targets.Clear();
        _camera = null;
        _spheres = null;
        if (Instance == this)
            Instance = null;
    }

    private static bool IsNearView(Camera camera, CullingGroup spheres, IOcclusionCullTarget target, int band)
    {
        Vector3 center = target.CenterTransform!.Position;
        return Vector3.Dot(camera.Transform.Forward, center - camera.Transform.Position) > 0 &&
            (band < FrustumCullBand || spheres.IsInView(target.CullingIndex) ||
                IsNearScreen(camera, target.ViewPoints[target.ProbeViewPointIndex].position) || IsNearScreen(camera, center));
    }

    private static bool IsNearScreen(Camera camera, Vector3 point)
    {
        Vector3 place = camera.WorldToScreen(point);
        Int2 size = camera.PixelSize;
        return IsWithin(place.X / size.X) && IsWithin(place.Y / size.Y);

        static bool IsWithin(float share) => share is > ViewportMinimum and < ViewportMaximum;
    }

    private static bool IsFree(Camera camera, IOcclusionCullTarget target)
    {
        Vector3 eye = camera.Transform.Position;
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
