using System.Numerics;
using Vantrel.Engine;

namespace Vantrel.Tests;

/// <summary>A scene for tests of bodies and vehicles: a host of its own, and steps as fast as the machine can compute them.</summary>
internal sealed class PhysicsRange : IDisposable
{
    public const int Ground = 10;
    public const int Building = 16;
    public const int Hull = 25;
    public const int Plate = 12;
    public const int Wheel = 30;

    public PhysicsRange()
    {
        Host = new SceneHost(new StepClock());
        LayerMatrix layers = Physics.Layers;
        layers.SetMask(Plate, 0);
        layers.SetMask(Wheel, 1 << 0 | 1 << Ground | 1 << Building);
    }

    public SceneHost Host { get; }
    public PhysicsWorld World => Host.Service<PhysicsWorld>();

    public void Dispose() => Host.Dispose();

    public void Step(int steps = 1, Action? each = null)
    {
        for (int i = 0; i < steps; i++)
        {
            Host.StepFrame(Physics.FixedStep);
            each?.Invoke();
        }
    }

    public SceneObject AddFloor(float friction = 0.6f) => AddFixed(new Vector3(0, -5, 0), new Vector3(2000, 10, 2000), Ground, friction);

    public SceneObject AddFixed(Vector3 center, Vector3 size, int layer = Building, float friction = 0.6f)
    {
        SceneObject made = Scene.Create("fixed");
        made.Layer = layer;
        made.Transform.Position = center;
        made.Add<BoxCollider>(b => { b.Size = size; b.Material = new PhysicsMaterial { Friction = friction }; });
        return made;
    }

    public RigidBody AddBox(Vector3 at, Vector3 size, float mass, float friction = 0.6f)
    {
        SceneObject made = Scene.Create("box");
        made.Transform.Position = at;
        made.Add<BoxCollider>(b => { b.Size = size; b.Material = new PhysicsMaterial { Friction = friction }; });
        return made.Add<RigidBody>(b => { b.Mass = mass; b.AngularDrag = 0; });
    }

    /// <summary>40 tonnes on 14 wheels, standing on the ground at <paramref name="at"/>.</summary>
    public Tank AddTank(Vector3 at, float yaw = 0)
    {
        SceneObject hull = Scene.Create("tank");
        hull.Layer = Hull;
        hull.Transform.SetPose(at + new Vector3(0, 1.3f, 0), Turn.Euler(0, yaw, 0));
        hull.Add<BoxCollider>(b =>
        {
            b.Center = new Vector3(0, 0.15f, 0);
            b.Size = new Vector3(3.4f, 1.1f, 6.8f);
            b.Material = new PhysicsMaterial { Friction = 0.3f };
        });
        RigidBody body = hull.Add<RigidBody>(b =>
        {
            b.Mass = 40000;
            b.CenterOfMass = Vector3.Zero;
            b.Drag = 0.1f;
            b.AngularDrag = 0.85f;
        });

        for (int i = 0; i < 14; i++)
        {
            SceneObject wheel = Scene.Create("wheel", hull.Transform);
            wheel.Layer = Wheel;
            wheel.Transform.LocalPosition = new Vector3(i < 7 ? -1.45f : 1.45f, -0.35f, -2.7f + i % 7 * 0.9f);
            wheel.Add<WheelCollider>(w =>
            {
                w.Radius = 0.35f;
                w.SuspensionDistance = 0.3f;
                w.SuspensionSpring = new JointSpring(400000, 18600, 0.5f);
                w.ForceAppPointDistance = 0.4f;
                w.ForwardFriction = new FrictionCurve(1, 1, 1, 1, 1.1f);
                w.SidewaysFriction = new FrictionCurve(1, 1, 1, 1, 3);
                w.IncludeLayers = 1 << Hull;
            });
        }

        return new Tank(body, hull.Add<TrackedDrive>());
    }
}

internal sealed record Tank(RigidBody Body, TrackedDrive Drive)
{
    public Vector3 Position => Body.Position;
    public float UpY => Vector3.Transform(Vector3.UnitY, Body.Rotation).Y;
}
