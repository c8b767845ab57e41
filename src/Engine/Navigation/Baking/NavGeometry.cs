using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>
/// Shapes and poses of the fixed colliders in an area when a bake begins. It does not refer to the scene, so any thread may read it.
/// </summary>
internal sealed class NavGeometry
{
    /// <summary>A bake ignores colliders above this height in metres, or as far below zero.</summary>
    public const float MaxHeight = 5_000;

    /// <summary>Metres added to the sides of each collider: even the thinnest wall costs whole cells.</summary>
    private const float Margin = 1;

    private readonly List<ColliderPose> _solids = [];
    private readonly List<(HeightField Field, Vector3 Place)> _grounds = [];

    public NavGeometry(QueryScene queries, in Bounds area, int layers)
    {
        Area = area;
        double ground = 0;
        foreach (Collider collider in queries.CollectFixed(area, layers))
        {
            ref readonly ColliderPose pose = ref collider.Pose;
            Vector3 under = Vector3.Min(pose.Bounds.Max, area.Max) - Vector3.Max(pose.Bounds.Min, area.Min);
            ground += (Math.Max(0, under.X) + Margin) * (Math.Max(0, under.Z) + Margin);

            // Terrain is sampled cell by cell. A rotated or scaled one is treated as a mesh.
            if (pose.Shape is TerrainShape terrain && pose.ToWorld == Matrix4x4.CreateTranslation(pose.ToWorld.Translation))
                _grounds.Add((terrain.Field, pose.ToWorld.Translation));
            else
                _solids.Add(pose);
        }

        Floors = ground / Math.Max(1, area.Size.X * area.Size.Z);
    }

    public Bounds Area { get; }

    /// <summary>Average number of bounding boxes above each other.</summary>
    public double Floors { get; }

    public IReadOnlyList<(HeightField Field, Vector3 Place)> Grounds => _grounds;

    /// <summary>Collects the triangles that may touch a box, without those of sampled terrain.</summary>
    public void CollectFaces(in Bounds box, List<Face> into, List<Face> scratch)
    {
        into.Clear();
        SweptBox around = SweptBox.Around(box);
        foreach (ref readonly ColliderPose pose in CollectionsMarshal.AsSpan(_solids))
        {
            if (pose.Bounds.Overlaps(box))
                into.AddRange(pose.FacesNear(around, 0, scratch));
        }
    }
}
