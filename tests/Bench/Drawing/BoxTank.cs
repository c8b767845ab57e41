/*
 * Builds tanks out of boxes and turned shapes, as a load for drawing. The meshes and the steel
 * material are static and shared by all tanks, while the caller supplies the paint. Create joins
 * the parts into a hierarchy: hull at the root, turret and wheels below it, and the gun below the
 * turret. Each tank has 17 mesh renderers and two belts of 80 links.
 */
using System.Numerics;
using Vantrel.Engine;

namespace Vantrel.Bench.Drawing;

/// <summary>A tank of simple shapes with as many parts and triangles as a real one.</summary>
internal static class BoxTank
{
    /// <summary>
    /// Seven on each side.
    /// </summary>
    private const int Wheels = 14;

    private static readonly Mesh Hull = Make(b =>
    {
        b.AddBox(new Vector3(0, 0.95f, 0), new Vector3(2, 0.9f, 6.2f));
        b.AddBox(new Vector3(0, 1.5f, -0.2f), new Vector3(3.3f, 0.36f, 6), 0.93f);
        // Two rows of 20 along the deck. Since i / 2 is an integer division, each pair shares a z,
        // from -2.6 to 2.34.
        for (int i = 0; i < 40; i++)
            b.AddLathe(new Vector3(i % 2 == 0 ? 1.4f : -1.4f, 1.74f, -2.6f + i / 2 * 0.26f), Vector3.UnitY, 24, (0.1f, 0), (0.1f, 0.12f), (0, 0.14f));
    });

    private static readonly Mesh Turret = Make(b =>
    {
        b.AddLathe(Vector3.Zero, Vector3.UnitY, 56, (1.25f, 0), (1.33f, 0.12f), (1.35f, 0.25f), (1.28f, 0.5f), (1.08f, 0.68f), (0.6f, 0.78f), (0, 0.8f));
        b.AddBox(new Vector3(0, 0.42f, -1.4f), new Vector3(1.8f, 0.56f, 0.9f));
    });

    /// <summary>
    /// The pairs are a radius and a distance along the axis. The last one closes the muzzle with
    /// radius 0 at a length of 4.
    /// </summary>
    private static readonly Mesh Gun = Make(b => b.AddLathe(Vector3.Zero, Vector3.UnitZ, 28, (0.2f, 0), (0.2f, 0.5f), (0.13f, 0.6f), (0.1f, 3.6f), (0.16f, 3.7f), (0.16f, 4), (0, 4)));
    /// <summary>
    /// Begins and ends at radius 0, so the shape is closed. It is 0.4 wide and, starting at -0.2,
    /// centred on its position.
    /// </summary>
    private static readonly Mesh Wheel = Make(b => b.AddLathe(new Vector3(-0.2f, 0, 0), Vector3.UnitX, 18, (0, 0), (0.2f, 0.02f), (0.24f, 0.06f), (0.3f, 0.02f), (0.34f, 0), (0.34f, 0.4f), (0.24f, 0.34f), (0.2f, 0.38f), (0, 0.4f)));
    private static readonly Mesh Link = Make(b =>
    {
        b.AddBox(Vector3.Zero, new Vector3(0.52f, 0.06f, 0.17f));
        b.AddBox(new Vector3(0, 0.06f, 0), new Vector3(0.06f, 0.1f, 0.08f));
    });

    private static readonly Material Steel = Paint(new Color(0.25f, 0.25f, 0.26f));

    /// <summary>
    /// Makes a new material at each call. To let several tanks share one, pass the same object to
    /// Create.
    /// </summary>
    public static Material Paint(Color color)
    {
        var material = new Material(Shaders.Get("lit"));
        material.Set(ShaderProperty.Id("_BaseColor"), color);
        return material;
    }

    /// <summary>
    /// The position is in world space, because the hull has no parent. Those of the other parts are
    /// relative to their parent.
    /// </summary>
    public static SceneObject Create(Material paint, Vector3 position)
    {
        SceneObject tank = Part("Tank", Hull, paint, null, position);
        SceneObject turret = Part("Turret", Turret, paint, tank.Transform, new Vector3(0, 1.68f, 0.2f));
        Part("Gun", Gun, paint, turret.Transform, new Vector3(0, 0.4f, 1.2f));
        // Even numbers go to the side at -1.35, odd ones to 1.35. Their z runs from -2.1 to 2.1 in
        // steps of 0.7.
        for (int i = 0; i < Wheels; i++)
            Part("Wheel", Wheel, Steel, tank.Transform, new Vector3(i % 2 == 0 ? -1.35f : 1.35f, 0.42f, -2.1f + i / 2 * 0.7f));
        // Uses the same side offset as the wheels, so that the track runs around them.
        tank.Add<Belt>(belt => (belt.Link, belt.Steel, belt.Side) = (Link, Steel, -1.35f));
        tank.Add<Belt>(belt => (belt.Link, belt.Steel, belt.Side) = (Link, Steel, 1.35f));
        return tank;
    }

    private static SceneObject Part(string name, Mesh mesh, Material material, Transform? parent, Vector3 position)
    {
        SceneObject part = Scene.Create(name, parent);
        part.Transform.LocalPosition = position;
        part.Add<MeshRenderer>(r => (r.Mesh, r.Material) = (mesh, material));
        return part;
    }

    /// <summary>
    /// Used by the static fields, so each mesh is built once per process.
    /// </summary>
    private static Mesh Make(Action<MeshBuilder> add)
    {
        var builder = new MeshBuilder();
        add(builder);
        return builder.Build();
    }
}
