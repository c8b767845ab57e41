/*
 * Builds a tank as a tree of scene objects from four meshes that are made once, when the class is
 * first used, and shared by the tanks created later. Create hangs the turret and wheels on the
 * hull and the gun on the turret, so turning a part carries along what hangs on it. In the lathe
 * profiles the first number is the radius and the second the distance along the axis.
 */
using System.Numerics;
using Vantrel.Engine;

namespace Vantrel.Tests;

/// <summary>A simple tank of boxes and round parts.</summary>
public static class TestTank
{
    public static Mesh Hull { get; } = BuildHull();
    public static Mesh Turret { get; } = BuildTurret();
    public static Mesh Gun { get; } = BuildGun();
    public static Mesh Wheel { get; } = BuildWheel();

    public static SceneObject Create(Material paint, Material rubber, Vector3 position, float heading)
    {
        SceneObject tank = Part("tank", Hull, paint, null, position);
        tank.Transform.LocalRotation = Turn.Euler(0, heading, 0);
        // The turret's base meets the top of the upper hull box at 1.5 + 0.18 = 1.68.
        SceneObject turret = Part("turret", Turret, paint, tank, new Vector3(0, 1.68f, 0.2f));
        turret.Transform.LocalRotation = Turn.Euler(0, 25, 0);
        // A positive pitch points down, so -6 raises the muzzle.
        Part("gun", Gun, paint, turret, new Vector3(0, 0.4f, 1.2f)).Transform.LocalRotation = Turn.Euler(-6, 0, 0);
        // The first seven wheels stand on the left, the rest on the right. Wheel 9 is on the right
        // with 9 % 7 = 2, at z = -0.7.
        for (int i = 0; i < 14; i++)
            Part("wheel", Wheel, rubber, tank, new Vector3(i < 7 ? -1.35f : 1.35f, 0.42f, -2.1f + i % 7 * 0.7f));
        return tank;
    }

    private static SceneObject Part(string name, Mesh mesh, Material material, SceneObject? below, Vector3 position)
    {
        SceneObject part = Scene.Create(name, below?.Transform);
        // The parent is set first, because the position that follows is relative to it. Without a
        // parent it is a world position.
        part.Transform.LocalPosition = position;
        part.Add<MeshRenderer>(r => (r.Mesh, r.Material) = (mesh, material));
        return part;
    }

    private static Mesh BuildHull()
    {
        var b = new MeshBuilder();
        b.AddBox(new Vector3(0, 0.95f, 0), new Vector3(2, 0.9f, 6.2f));
        b.AddBox(new Vector3(0, 1.5f, -0.2f), new Vector3(3.3f, 0.36f, 6), 0.93f);
        b.AddBox(new Vector3(0, 1.28f, 3), new Vector3(2, 0.6f, 0.7f), 0.7f);
        // Even numbers go right and odd ones left, and i / 2 drops the remainder, so both boxes of
        // a pair share one z.
        for (int i = 0; i < 12; i++)
            b.AddBox(new Vector3(i % 2 == 0 ? 1.35f : -1.35f, 1.74f, -2.6f + i / 2 * 0.85f), new Vector3(0.32f, 0.14f, 0.5f));
        return b.Build("hull");
    }

    private static Mesh BuildTurret()
    {
        var b = new MeshBuilder();
        b.AddLathe(Vector3.Zero, Vector3.UnitY, 32, (1.25f, 0), (1.35f, 0.25f), (1.28f, 0.5f), (1.08f, 0.68f), (0.6f, 0.78f), (0, 0.8f));
        b.AddBox(new Vector3(0, 0.4f, 1.15f), new Vector3(0.9f, 0.6f, 0.7f));
        b.AddBox(new Vector3(0, 0.42f, -1.4f), new Vector3(1.8f, 0.56f, 0.9f));
        b.AddLathe(new Vector3(-0.45f, 0.74f, -0.2f), Vector3.UnitY, 20, (0.34f, 0), (0.34f, 0.22f), (0.3f, 0.26f), (0, 0.27f));
        return b.Build("turret");
    }

    private static Mesh BuildGun()
    {
        var b = new MeshBuilder { Color = new Color(0.8f, 0.8f, 0.8f) };
        // The last two points turn back inside the muzzle, from 4 to 3.2, and form an open bore.
        b.AddLathe(Vector3.Zero, Vector3.UnitZ, 20, (0.2f, 0), (0.2f, 0.5f), (0.13f, 0.6f), (0.1f, 3.6f), (0.16f, 3.65f), (0.16f, 3.95f), (0.07f, 4), (0.06f, 3.2f));
        return b.Build("gun");
    }

    private static Mesh BuildWheel()
    {
        var b = new MeshBuilder();
        // The axis runs from -0.2 to 0.2 and the profile is the same from both ends, so one mesh
        // serves both sides of the tank.
        b.AddLathe(new Vector3(-0.2f, 0, 0), Vector3.UnitX, 18, (0, 0), (0.2f, 0.02f), (0.24f, 0.06f), (0.34f, 0), (0.34f, 0.4f), (0.24f, 0.34f), (0.2f, 0.38f), (0, 0.4f));
        return b.Build("wheel");
    }
}
