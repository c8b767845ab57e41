namespace Vantrel.Core;

public struct SplineTrackComponentConfig
{
    /// <summary>What the links hang below.</summary>
    public Transform? Root;
    public TrackController? Controller;
    public TrackKnot Knot;

    /// <summary>What the links are copies of, in turn.</summary>
    public IReadOnlyList<SceneObject>? MeshList;

    /// <summary>The nodes of the track in its own order.</summary>
    public Transform[]? TrackPoints;

    /// <summary>From link to link, in metres.</summary>
    public float Distance;
    public bool IsLeft;
    public int WheelCount;
    public Vector3 TrackScale;
}

/// <summary>A track of single links that runs around the wheels.</summary>
public sealed class SplineTrackComponent : GameComponent<SplineTrackComponentConfig>, IUpdatable, ILateUpdatable
{
    private const int ExtraLinks = 3;

    /// <summary>However close together an author puts them.</summary>
    private const int MostLinks = 2000;
    private const int LinksPerBatch = 16;

    /// <summary>A node has to move so far, in metres, before the curve is drawn anew.</summary>
    private const float NoticedMove = 0.002f;

    /// <summary>Content counts the way of a track in tenths of its length.</summary>
    private const float TravelFactor = 10;

    private readonly List<MeshRenderer> _renderers = [];
    private TrackSpline? _spline;
    private Transform[] _links = [];
    private (Vector3 Place, Quaternion Turn)[] _poses = [];
    private float _displacement;
    private JobHandle _job;
    private bool _isJobScheduled;

    public IReadOnlyList<MeshRenderer> Renderers => _renderers;
    public bool isVisible { get; private set; } = true;

    public override void OnActivate()
    {
        base.OnActivate();
        Transform[] points = Config.TrackPoints!;
        _spline = new TrackSpline(points.Length, Config.WheelCount - 1, Config.Knot);
        for (int i = 0; i < points.Length; i++)
            _spline.SetNode(i, PlaceOf(points[i]));
        _spline.Rebuild();

        int count = Math.Min((int)MathF.Round(_spline.Length / Config.Distance) + ExtraLinks, MostLinks);
        _links = new Transform[count];
        _poses = new (Vector3, Quaternion)[count];
        for (int i = 0; i < count; i++)
        {
            SceneObject link = Scene.Instantiate(Config.MeshList![i % Config.MeshList.Count], Config.Root);
            link.Active = true;
            link.Transform.LocalScale = Config.TrackScale;
            link.Collect(_renderers);
            _links[i] = link.Transform;
        }
    }

    /// <summary>Notes where the nodes are now, and lets a job string the links on them.</summary>
    public void Update(float dt)
    {
        // All nodes in one place make no track.
        if (!isVisible || _spline!.Length <= 0)
            return;

        TrackSpline spline = _spline;
        bool isMoved = false;
        for (int i = 0; i < Config.TrackPoints!.Length; i++)
        {
            Vector3 place = PlaceOf(Config.TrackPoints[i]);
            if (Vector3.DistanceSquared(place, spline.Node(i)) <= NoticedMove * NoticedMove)
                continue;

            spline.SetNode(i, place);
            isMoved = true;
        }

        if (isMoved)
            spline.Rebuild();
        float way = (Config.IsLeft ? Config.Controller?.leftTrackDeltaMetre : Config.Controller?.rightTrackDeltaMetre) ?? 0;
        _displacement += way * TravelFactor / spline.Length;
        _displacement -= spline.Length * MathF.Floor(_displacement / spline.Length);
        _job = Jobs.Schedule(new PlaceLinks(spline, _poses, _displacement), _links.Length, LinksPerBatch);
        _isJobScheduled = true;
    }

    public void LateUpdate(float dt)
    {
        if (!_isJobScheduled)
            return;

        CompleteJob();
        for (int i = 0; i < _links.Length; i++)
            _links[i].SetLocalPose(_poses[i].Place, _poses[i].Turn);
    }

    public void ToggleTrackVisible(bool state)
    {
        isVisible = state;
        foreach (MeshRenderer renderer in _renderers)
            renderer.Enabled = state;
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        CompleteJob();
        foreach (Transform link in _links)
            SceneNodeManager.ObjectDestroy(link.Object);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _renderers.Clear();
        _spline = null;
        _links = [];
        _poses = [];
        _displacement = 0;
        isVisible = true;
    }

    private Vector3 PlaceOf(Transform node) => node.Parent == Config.Root ? node.LocalPosition : Config.Root!.ToLocal(node.Position);

    private void CompleteJob()
    {
        if (_isJobScheduled)
            Jobs.Complete(_job);
        _isJobScheduled = false;
    }

    private readonly struct PlaceLinks(TrackSpline spline, (Vector3 Place, Quaternion Turn)[] poses, float displacement) : IRangeJob
    {
        public void Execute(int start, int end)
        {
            Vector3 before = PlaceOf(start - 1), here = PlaceOf(start);
            for (int i = start; i < end; i++)
            {
                // Each link looks at the one before it, its upper side to the wheels.
                Vector3 after = PlaceOf(i + 1);
                Vector3 forward = before - after;
                poses[i] = (here, Turn.Look(forward, Vector3.Cross(forward, Vector3.UnitX)));
                (before, here) = (here, after);
            }
        }

        private Vector3 PlaceOf(int link)
        {
            float way = (float)link / poses.Length + displacement / spline.Length;
            return spline.At((way - MathF.Floor(way)) * spline.Length);
        }
    }
}
