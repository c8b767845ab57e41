namespace Vantrel.Core;

public struct SplineTrackComponentConfig
{
    /// <summary>Parent of the links.</summary>
    public Transform? Root;
    public TrackController? Controller;
    public TrackKnot Knot;

    /// <summary>Templates of the links, used in turn.</summary>
    public IReadOnlyList<SceneObject>? MeshList;

    /// <summary>The nodes of the track, in the order in which it runs through them.</summary>
    public Transform[]? TrackPoints;

    /// <summary>Distance between links, in metres.</summary>
    public float Distance;
    public bool IsLeft;
    public int WheelCount;
    public Vector3 TrackScale;
}

/// <summary>A track of single links that run around the wheels.</summary>
public sealed class SplineTrackComponent : GameComponent<SplineTrackComponentConfig>, IUpdatable
{
    private const int ExtraLinks = 3;

    /// <summary>Maximum number of links, however close together an author puts them.</summary>
    private const int MaxLinks = 2000;
    private const int LinksPerBatch = 16;

    /// <summary>Minimum movement of a node, in metres, for which the curve is rebuilt.</summary>
    private const float NoticedMove = 0.002f;

    /// <summary>In content, trackDeltaMetreScale is the length of a track divided by this factor.</summary>
    public const float TravelFactor = 10;

    private InstancedLink[] _strands = [];
    private TrackSpline? _spline;
    private int _linkCount;
    private float _displacement;
    private JobHandle _job;

    /// <summary>One renderer for each mesh of the links.</summary>
    public IEnumerable<ChainRenderer> Renderers => _strands.Select(static strand => strand.Chain);
    public bool isVisible { get; private set; } = true;

    public override void OnActivate()
    {
        base.OnActivate();
        Transform[] points = Config.TrackPoints!;
        _spline = new TrackSpline(points.Length, Config.WheelCount - 1, Config.Knot);
        for (int i = 0; i < points.Length; i++)
            _spline.SetNode(i, PlaceOf(points[i]));
        _spline.Rebuild();

        _linkCount = Math.Min((int)MathF.Round(_spline.Length / Config.Distance) + ExtraLinks, MaxLinks);
        _strands = [.. Config.MeshList!.SelectMany(StrandsOf)];
    }

    /// <summary>Updates the curve from the nodes, and schedules a job that places the links on it.</summary>
    public void Update(float dt)
    {
        // Do nothing while all nodes are at one point, since they make no track.
        if (!isVisible || _spline!.Length <= 0 || !Array.Exists(_strands, static strand => strand.Chain.IsDrawn))
            return;

        Jobs.Complete(_job);
        TrackSpline spline = _spline;
        bool isMoved = false;
        for (int i = 0; i < Config.TrackPoints!.Length; i++)
        {
            Vector3 position = PlaceOf(Config.TrackPoints[i]);
            if (Vector3.DistanceSquared(position, spline.Node(i)) <= NoticedMove * NoticedMove)
                continue;

            spline.SetNode(i, position);
            isMoved = true;
        }

        if (isMoved)
            spline.Rebuild();
        float displacement = (Config.IsLeft ? Config.Controller?.leftTrackDeltaMetre : Config.Controller?.rightTrackDeltaMetre) ?? 0;
        _displacement += displacement * TravelFactor / spline.Length;
        _displacement -= spline.Length * MathF.Floor(_displacement / spline.Length);
        _job = Jobs.Schedule(new PlaceLinks(spline, _strands, _linkCount, Config.MeshList!.Count, _displacement), _linkCount, LinksPerBatch);
        foreach (InstancedLink strand in _strands)
            strand.Chain.CompleteAfter(_job);
    }

    public void ToggleTrackVisible(bool state)
    {
        isVisible = state;
        foreach (InstancedLink strand in _strands)
            strand.Chain.ForceOff = !state;
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        Jobs.Complete(_job);
        foreach (InstancedLink strand in _strands)
            SceneNodeManager.ObjectDestroy(strand.Chain.Object);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _strands = [];
        _spline = null;
        _job = default;
        _displacement = _linkCount = 0;
        isVisible = true;
    }

    /// <param name="link">Template of some of the links.</param>
    /// <param name="kind">Index of the template.</param>
    private IEnumerable<InstancedLink> StrandsOf(SceneObject link, int kind)
    {
        List<MeshRenderer> parts = link.Collect<MeshRenderer>(inactive: true);
        Matrix4x4.Invert(link.Transform.Matrix, out Matrix4x4 toLink);
        int kinds = Config.MeshList!.Count;
        foreach (MeshRenderer part in parts)
        {
            if (part is not { Mesh: { } mesh, Material: { } material })
                continue;

            Matrix4x4.Decompose(part.Transform.Matrix * toLink * Matrix4x4.CreateScale(Config.TrackScale), out Vector3 scale, out Quaternion turn, out Vector3 position);
            SceneObject holder = Scene.Create("Links", Config.Root);
            holder.Layer = part.Object.Layer;
            ChainRenderer chain = holder.Add<ChainRenderer>(made => (made.Meshes, made.Materials, made.LinkScale) = ([mesh], [material], scale));
            chain.SetCount((_linkCount - kind + kinds - 1) / kinds);
            yield return new InstancedLink(chain, kind, new WorldPose(position, turn));
        }
    }

    private Vector3 PlaceOf(Transform node) => node.Parent == Config.Root ? node.LocalPosition : Config.Root!.ToLocal(node.Position);

    /// <summary>One mesh for all links of one kind, and its pose within the link.</summary>
    private readonly record struct InstancedLink(ChainRenderer Chain, int Kind, WorldPose Offset);

    private readonly struct PlaceLinks(TrackSpline spline, InstancedLink[] strands, int count, int kinds, float displacement) : IRangeJob
    {
        public void Execute(int start, int end)
        {
            Vector3 before = PlaceOf(start - 1), here = PlaceOf(start);
            for (int i = start; i < end; i++)
            {
                // Each link points at the one before it, with its upper side to the wheels.
                Vector3 after = PlaceOf(i + 1);
                Vector3 forward = before - after;
                Quaternion turn = Turn.Look(forward, Vector3.Cross(forward, Vector3.UnitX));
                foreach ((ChainRenderer chain, int kind, WorldPose offset) in strands)
                {
                    if (i % kinds == kind)
                        chain.Links[i / kinds] = new WorldPose(here + Vector3.Transform(offset.Position, turn), turn * offset.Rotation);
                }

                (before, here) = (here, after);
            }
        }

        private Vector3 PlaceOf(int link)
        {
            float fraction = (float)link / count + displacement / spline.Length;
            return spline.At((fraction - MathF.Floor(fraction)) * spline.Length);
        }
    }
}
