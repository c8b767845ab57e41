namespace Vantrel.Core;

/// <summary>Draws glowing bands along the borders of zones.</summary>
public static class ZoneBoundaryRenderer
{
    private const string ZoneMaterial = "pointhighlight.mat";

    /// <summary>In metres: height of a ring's band, and how far below the ground the band begins, so that it has no gaps on slopes.</summary>
    private const float RingHeight = 10, RingDepth = 8;
    private const int RingCorners = 24;

    public static SceneObject? AddRing(Vector3 middle, float radius) => Add([.. Enumerable.Range(0, RingCorners).Select(i =>
    {
        (float sin, float cos) = MathF.SinCos(i * 2 * MathF.PI / RingCorners);
        return middle + new Vector3(radius * cos, -RingDepth, radius * sin);
    })], RingHeight);

    /// <summary>Adds a closed band along these points. Null if there are no points.</summary>
    public static SceneObject? Add(Vector3[] outline, float height)
    {
        if (MeshManager.Instance.GetMesh(MeshManager.Instance.CreateMesh(outline, height)) is not { } wall)
            return null;

        SimpleResourceManager.Instance.LoadSceneScopedAsset<Material>(ZoneMaterial, material =>
        {
            if (wall.Exists())
                wall.Get<MeshRenderer>()!.Material = material;
        });
        return wall;
    }
}
