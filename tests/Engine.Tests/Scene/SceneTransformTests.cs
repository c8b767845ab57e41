/*
 * Checks the arithmetic of Transform: world matrices, changes of parent and the ban on cycles.
 * Product computes a world matrix from the local values by the plain definition, without any
 * cache, and serves as the yardstick for Transform.Matrix. AssertNear compares two matrices with a
 * tolerance that grows with the numbers. The random test mixes changes and reads, so that a stale
 * matrix anywhere in the tree would show.
 */
using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class SceneTransformTests : IDisposable
{
    private readonly SceneHost _host = new(new StepClock());

    public void Dispose() => _host.Dispose();

    [Fact]
    public void World_poses_follow_every_change_above()
    {
        // Random changes and reads, compared with the plain product of all local matrices.
        var rand = new Rand(3);
        // Each new object picks its parent from those already made, which gives one tree with "0"
        // as its root.
        var all = new List<Transform> { Scene.Create("0").Transform };
        for (int i = 1; i < 40; i++)
            all.Add(Scene.Create(i.ToString(), rand.Pick(all)).Transform);

        var seen = new Dictionary<Transform, (int Version, Matrix4x4 Matrix)>();
        for (int i = 0; i < 2000; i++)
        {
            Transform changed = rand.Pick(all);
            switch (rand.Range(0, 4))
            {
                case 0:
                    changed.LocalPosition = rand.InSphere();
                    break;
                case 1:
                    changed.LocalRotation = Turn.Euler(rand.InSphere() * 180);
                    break;
                case 2:
                    // The range stays away from zero, which would flatten everything below.
                    changed.LocalScale = new Vector3(rand.Range(0.5f, 2f));
                    break;
                default:
                    Transform above = rand.Pick(all);
                    // A move that would close a circle is skipped. With keepWorldPose false the
                    // local values stay as they are, and the world pose jumps to the new parent.
                    if (!above.IsBelow(changed))
                        changed.SetParent(above, keepWorldPose: false);
                    break;
            }

            Transform read = rand.Pick(all);
            AssertNear(Product(read), read.Matrix);
            // An unchanged Version promises exactly the same matrix, hence no tolerance here. The
            // reverse is not demanded: a new version may come with equal values.
            if (seen.TryGetValue(read, out (int Version, Matrix4x4 Matrix) before) && before.Version == read.Version)
                Assert.Equal(before.Matrix, read.Matrix);
            seen[read] = (read.Version, read.Matrix);
        }
    }

    [Fact]
    public void A_new_parent_leaves_the_pose_in_the_world()
    {
        Transform hull = Scene.Create("hull").Transform;
        hull.SetPose(new Vector3(10, 2, 0), Turn.Euler(0, 90, 0));
        hull.LocalScale = new Vector3(2);
        Transform wheel = Scene.Create("wheel").Transform;
        wheel.SetPose(new Vector3(1, 2, 3), Turn.Euler(20, 0, 10));
        wheel.LocalScale = new Vector3(-1, 1, 1);
        Matrix4x4 before = wheel.Matrix;

        wheel.Parent = hull;
        AssertNear(before, wheel.Matrix);
        // The hull is scaled by 2, so the wheel needs -1 / 2 to keep its size and its mirroring.
        Assert.Equal(-0.5f, wheel.LocalScale.X, 1e-5f);

        // Below a mirrored parent, the object keeps its pose as well.
        Transform mirror = Scene.Create("mirror", hull).Transform;
        mirror.LocalScale = new Vector3(-1, 1, 1);
        wheel.Parent = mirror;
        AssertNear(before, wheel.Matrix);

        hull.Position = Vector3.Zero;
        wheel.Parent = null;
        // The hull went from (10, 2, 0) to zero and took the wheel along by (-10, -2, 0). Leaving
        // the parent must keep that place.
        AssertNear(before * Matrix4x4.CreateTranslation(-10, -2, 0), wheel.Matrix);
    }

    [Fact]
    public void An_object_cannot_hang_below_itself()
    {
        Transform top = Scene.Create("top").Transform;
        Transform low = Scene.Create("low", Scene.Create("middle", top).Transform).Transform;

        Assert.Throws<ArgumentException>(() => top.Parent = low);
        // The refused change leaves the tree as it was, with one root and the old path to "low".
        Assert.Equal([top.Object], _host.Roots);
        Assert.Same(low, top.Find("middle/low"));
    }

    private static Matrix4x4 Product(Transform at)
    {
        // Vectors are rows in System.Numerics, so the product reads from left to right: scale,
        // rotation, translation, then the parent's matrix.
        Matrix4x4 local = Matrix4x4.CreateScale(at.LocalScale) * Matrix4x4.CreateFromQuaternion(at.LocalRotation) * Matrix4x4.CreateTranslation(at.LocalPosition);
        return at.Parent is null ? local : local * Product(at.Parent);
    }

    private static void AssertNear(Matrix4x4 expected, Matrix4x4 actual)
    {
        // The tolerance is 0.001 near zero and 0.011 for an expected 10, since rounding errors
        // grow with the values.
        for (int row = 0; row < 4; row++)
        {
            for (int column = 0; column < 4; column++)
                Assert.Equal(expected[row, column], actual[row, column], 1e-3f * (1 + MathF.Abs(expected[row, column])));
        }
    }
}
