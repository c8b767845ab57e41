namespace Vantrel.Core;

/// <summary>Base class of renderers that add grass to player-built terrain.</summary>
public abstract class AbstractGrassRenderer : SceneComponent
{
    /// <param name="mesh">The ground.</param>
    /// <param name="terrainTransform">Transform of the ground.</param>
    /// <param name="grassMaterial">Material of the blades, for renderers that create these themselves.</param>
    /// <param name="size">Size of the ground along X and Z.</param>
    public virtual void AddGrass(Mesh mesh, Transform terrainTransform, Material? grassMaterial, Vector2 size) { }

    /// <summary>Called when the ground, or what covers it, may have changed.</summary>
    public virtual void TryRefresh() { }
}

/// <summary>Scatters grass models randomly, but always in the same positions on the same terrain.</summary>
public sealed class PrefabGrassRenderer : AbstractGrassRenderer
{
    private const int DefaultSampleCounts = 50_000, PointsInAJob = 64;

    /// <summary>Maximum number of tufts on one terrain. On wider terrain, grass is less dense.</summary>
    private const int MaxSamples = 4 * DefaultSampleCounts;

    /// <summary>Maximum number of tufts on all terrains. If more are requested, grass is less dense on each.</summary>
    private const int MaxTufts = 4_000_000;

    /// <summary>In metres: side length of the terrain for which the default number of tufts is meant.</summary>
    private const float ReferenceSideLength = 512;
    private const uint BaseSeed = 12345;

    /// <summary>Models of the tufts. Their meshes are one metre high, so the Y scale of a model is its height in metres.</summary>
    public List<SceneObject> prefabGrasses = [];
    public int sampleCounts = DefaultSampleCounts;

    /// <summary>In degrees. Nothing grows where it is steeper.</summary>
    public int maxSlopeAngle = 30;

    /// <summary>Number of tufts requested by all terrains.</summary>
    private static long _totalRequested;

    private int _wanted;
    private bool _isDue;

    /// <summary>Model and scale of each tuft.</summary>
    private readonly List<(SceneObject Model, float Scale)> _poolGrassList = [];
    private Mesh? _mesh;
    private Transform? _terrainTransform;
    private PlantRenderer? _shown;

    public override void AddGrass(Mesh mesh, Transform terrainTransform, Material? grassMaterial, Vector2 size)
    {
        (_mesh, _terrainTransform) = (mesh, terrainTransform);
        SetRequestedTufts((int)MathF.Min(MathF.Round(size.X * size.Y / ReferenceSideLength / ReferenceSideLength * DefaultSampleCounts), MaxSamples));

        // Wait for the next frame: the other terrains of the map are usually added in this one, and their number counts.
        _isDue = true;
    }

    public override void TryRefresh()
    {
        if (Enabled)
            SpawnGrasses();
    }

    protected override void OnEnabled() => _shown?.Enabled = true;
    protected override void OnDisabled() => _shown?.Enabled = false;

    protected override void OnFrame(float dt)
    {
        if (_isDue)
            SpawnGrasses();
    }

    protected override void OnRemoved()
    {
        SetRequestedTufts(0);
        base.OnRemoved();
    }

    private void SetRequestedTufts(int tufts)
    {
        _totalRequested += tufts - _wanted;
        _wanted = tufts;
    }

    private void SpawnGrasses()
    {
        _isDue = false;
        if (_mesh is null || prefabGrasses.Count == 0)
            return;

        sampleCounts = (int)(_wanted * Math.Min(1, (double)MaxTufts / _totalRequested));
        if (_poolGrassList.Count != sampleCounts)
        {
            _poolGrassList.Clear();
            var random = new Rand(BaseSeed);
            for (int i = 0; i < sampleCounts; i++)
                _poolGrassList.Add((random.Pick(prefabGrasses), random.Range(0.8f, 1.2f)));
            _poolGrassList.TrimExcess();
        }

        // Draw all tufts with one renderer: they are too many for separate scene objects.
        Vector3[] points = SampleMesh(_mesh);
        RemoveCoveredPoints(points, _terrainTransform!.Position);
        Dictionary<SceneObject, List<float>> places = prefabGrasses.Distinct().ToDictionary(static model => model, static _ => new List<float>());
        foreach ((Vector3 point, (SceneObject model, float scale)) in points.Zip(_poolGrassList))
        {
            if (!float.IsNaN(point.X))
                places[model].AddRange([point.X, point.Y, point.Z, scale * model.Transform.LocalScale.Y]);
        }

        _shown ??= Object.Add<PlantRenderer>(static plants => plants.Shadows = ShadowMode.Off);
        Transform.Position = _terrainTransform.Position;
        _shown.Cover = new PlantCover { Kinds = [.. places.Select(static kind => KindOf(kind.Key, [.. kind.Value]))] };
    }

    /// <summary>Removes tufts below roads and floors.</summary>
    private static void RemoveCoveredPoints(Vector3[] points, Vector3 origin)
    {
        const float above = 40, gap = 0.02f;
        var rays = new RayCommand[points.Length];
        var hits = new RayHit[points.Length];
        for (int i = 0; i < points.Length; i++)
        {
            Vector3 position = float.IsNaN(points[i].X) ? default : points[i];
            rays[i] = new RayCommand { Origin = origin + position + Vector3.UnitY * above, Direction = -Vector3.UnitY, Distance = above - gap, Query = 1 << SceneLayers.BuildingLayer };
        }

        Jobs.Complete(Physics.ScheduleRays(rays, hits, hitsPerRay: 1, PointsInAJob));
        for (int i = 0; i < points.Length; i++)
        {
            if (hits[i].ColliderId != 0)
                points[i] = new Vector3(float.NaN);
        }
    }

    private static PlantKind KindOf(SceneObject model, float[] places)
    {
        MeshRenderer? renderer = model.GetBelow<MeshRenderer>(inactive: true);
        return new PlantKind { Name = model.Name, Levels = renderer?.Mesh is { } mesh ? [mesh] : [], Material = renderer?.Material, Places = places };
    }

    private Vector3[] SampleMesh(Mesh mesh)
    {
        var job = new SampleMeshJob { Vertices = mesh.Positions, Triangles = mesh.Indices, Normals = mesh.Normals!, MaxSlopeAngle = maxSlopeAngle, BaseSeed = BaseSeed, Points = new Vector3[_poolGrassList.Count] };
        Jobs.Complete(Jobs.Schedule(job, job.Points.Length, PointsInAJob));
        return job.Points;
    }
}

/// <summary>
/// Finds random points on a mesh where the slope is not too steep. Each point has
/// its own random sequence, so the result does not depend on the threads.
/// </summary>
public struct SampleMeshJob : IRangeJob
{
    private const int MaxAttempts = 32;

    public Vector3[] Vertices, Normals;
    public int[] Triangles;
    public float MaxSlopeAngle;
    public uint BaseSeed;

    /// <summary>The points that were found; NaN where no suitable one was found.</summary>
    public Vector3[] Points;

    public readonly void Execute(int start, int end)
    {
        for (int i = start; i < end; i++)
            Points[i] = Find(i);
    }

    private readonly Vector3 Find(int index)
    {
        float minNormalY = MathF.Cos(MaxSlopeAngle * Turn.ToRadians);
        uint state = BaseSeed + (uint)index * 1999 + 1;
        Draw(ref state);
        for (int i = 0; i < MaxAttempts; i++)
        {
            int triangle = (int)((ulong)Draw(ref state) * (ulong)(Triangles.Length / 3) >> 32) * 3;
            float a = Share(ref state), b = (1 - a) * Share(ref state), c = 1 - a - b;
            (int first, int second, int third) = (Triangles[triangle], Triangles[triangle + 1], Triangles[triangle + 2]);
            if (Vector3.Normalize(a * Normals[first] + b * Normals[second] + c * Normals[third]).Y >= minNormalY)
                return a * Vertices[first] + b * Vertices[second] + c * Vertices[third];
        }

        return new Vector3(float.NaN);
    }

    private static uint Draw(ref uint state)
    {
        uint drawn = state;
        state ^= state << 13;
        state ^= state >> 17;
        state ^= state << 5;
        return drawn;
    }

    /// <summary>Random number in [0, 1).</summary>
    private static float Share(ref uint state) => BitConverter.UInt32BitsToSingle(0x3F80_0000 | Draw(ref state) >> 9) - 1;
}
