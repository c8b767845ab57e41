using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

/// <summary>A map with a navigation mesh, and checks of the mesh.</summary>
internal sealed class NavigationMap
{
    public const int Ground = 10;
    public const int Walls = 16;

    private readonly NavSettings _settings;

    private NavigationMap(float size, NavSettings settings, NavMeshData data)
    {
        Size = size;
        _settings = settings;
        Data = data;
    }

    public float Size { get; }
    public NavMeshData Data { get; }

    /// <summary>Builds ground of 2 m cells and the objects of <paramref name="build"/> on it, and installs the mesh.</summary>
    public static NavigationMap Bake(int cells, Func<float, float, float> height, Action? build = null, Action<NavSettings>? set = null)
    {
        var heights = new float[(cells + 1) * (cells + 1)];
        for (int i = 0; i < heights.Length; i++)
            heights[i] = height(i % (cells + 1) * 2, i / (cells + 1) * 2);
        SceneObject ground = Scene.Create("ground");
        ground.Layer = Ground;
        ground.Add<TerrainCollider>(t => t.Field = new HeightField(cells, cells, 2, heights));
        build?.Invoke();

        var settings = new NavSettings { Layers = 1 << Ground | 1 << Walls };
        set?.Invoke(settings);
        NavMeshData data = NavMesh.Build(new Bounds(Vector3.Zero, new Vector3(cells * 2)), settings);
        NavMesh.Install(data);
        return new NavigationMap(cells * 2, settings, data);
    }

    public static void AddWall(Vector3 position, Vector3 size, float yaw = 0)
    {
        SceneObject wall = Scene.Create("wall");
        wall.Layer = Walls;
        wall.Transform.SetPose(position, Turn.Euler(0, yaw, 0));
        wall.Add<BoxCollider>(b => b.Size = size);
    }

    public static float GroundAt(float x, float z) =>
        Physics.Raycast(new Vector3(x, 500, z), -Vector3.UnitY, out RayHit hit, 1000, 1 << Ground) ? hit.Point.Y : float.NaN;

    public Vector3 Corner(int edge) => Data.Vertices[Data.Indices[edge]];
    public Vector3 Middle(int triangle) => (Corner(triangle * 3) + Corner(triangle * 3 + 1) + Corner(triangle * 3 + 2)) / 3;

    /// <summary>Triangles face up, share each edge with at most one neighbour, and leave no unintended gap.</summary>
    public void CheckSeams()
    {
        var edges = new HashSet<(int, int)>();
        for (int edge = 0; edge < Data.Indices.Length; edge++)
            Assert.True(edges.Add((Data.Indices[edge], Data.Indices[Next(edge)])), $"Two triangles claim the same side of an edge at {Corner(edge)}.");

        for (int edge = 0; edge < Data.Indices.Length; edge++)
        {
            Vector3 a = Corner(edge), b = Corner(Next(edge)), c = Corner(Next(Next(edge)));
            Assert.True(Vector3.Cross(b - a, c - a).Y > 0, $"The triangle at {a} does not look up.");
            if (edges.Contains((Data.Indices[Next(edge)], Data.Indices[edge])))
                continue;

            // Beyond a border there is no triangle, at least not on this level.
            Vector3 beyond = (a + b) / 2 + Vector3.Normalize(new Vector3(a.Z - b.Z, 0, b.X - a.X)) * 0.15f;
            bool isCrack = NavMesh.SamplePosition(beyond, 0.1f, ~0, out NavHit hit) && hit.Triangle != edge / 3;
            Assert.False(isCrack, $"A crack runs along {a} and {b}.");
        }

        static int Next(int edge) => edge % 3 == 2 ? edge - 2 : edge + 1;
    }

    /// <summary>Ground triangles lie on the ground, and no collider stands on them or too close.</summary>
    public void CheckGround(Rand rand)
    {
        var touched = new Collider[1];
        for (int triangle = 0; triangle < Data.TriangleCount; triangle++)
        {
            if (Data.Areas[triangle] != NavArea.Walkable)
                continue;

            for (int i = 0; i < 4; i++)
            {
                float u = rand.Value(), v = rand.Value();
                (u, v) = u + v > 1 ? (1 - u, 1 - v) : (u, v);
                Vector3 at = Corner(triangle * 3) + (Corner(triangle * 3 + 1) - Corner(triangle * 3)) * u + (Corner(triangle * 3 + 2) - Corner(triangle * 3)) * v;
                float ground = GroundAt(at.X, at.Z);
                Assert.True(MathF.Abs(at.Y - ground) < 1.2f, $"The mesh lies at {at}, the ground at {ground}.");

                // Outlines are simplified and follow cells, so the mesh keeps only a part of the agent's radius.
                Vector3 foot = new(at.X, ground + 1.5f, at.Z);
                int count = Physics.OverlapCapsule(foot, foot + Vector3.UnitY, _settings.AgentRadius * 0.2f, touched, 1 << Walls);
                Assert.True(count == 0, $"A wall stands on the mesh at {at}.");
            }
        }
    }

    /// <summary>The number of parts that no path connects.</summary>
    public int CountIslands()
    {
        int[] island = [.. Enumerable.Range(0, Data.Vertices.Length)];
        for (int edge = 0; edge < Data.Indices.Length; edge++)
            island[Find(Data.Indices[edge])] = Find(Data.Indices[edge / 3 * 3]);
        return Data.Indices.Select(Find).Distinct().Count();

        int Find(int corner)
        {
            while (island[corner] != corner)
                corner = island[corner] = island[island[corner]];
            return corner;
        }
    }
}
