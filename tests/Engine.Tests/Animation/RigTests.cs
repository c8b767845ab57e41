/*
 * Checks on a small skeleton that an aim constraint and a two-bone arm constraint put bones where
 * geometry says they belong. The constructor makes the model, an empty rig and its builder. Each
 * test then adds one constraint below the rig and calls Run, which builds the rig and steps five
 * frames. Build has to come after the constraint is set up, and the assertions read the bones
 * after the last frame.
 */
using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class RigTests : IDisposable
{
    private readonly SceneHost _host = new(new StepClock());
    private readonly Transform _root, _upper, _lower, _hand, _target;
    private readonly RigBuilder _builder;
    private readonly Rig _rig;

    public RigTests()
    {
        _root = Scene.Create("model").Transform;
        _upper = Node(_root, new(0, 1, 0));
        _lower = Node(_upper, new(0, -0.1f, 0.3f));
        _hand = Node(_lower, new(0, 0.1f, 0.3f));
        _target = Node(_root, default);
        _root.Object.Add<Animator>().Controller = new AnimatorController();
        _rig = Scene.Create("rig", _root).Add<Rig>();
        _builder = _root.Object.Add<RigBuilder>(builder => builder.Layers = [_rig]);
    }

    public void Dispose() => _host.Dispose();

    [Theory]
    [InlineData(1, 1, 180, RigAxes.All, 60)]
    [InlineData(0.7f, 1, 180, RigAxes.All, 42)]
    [InlineData(0.5f, 0.5f, 180, RigAxes.All, 15)]
    [InlineData(1, 1, 25, RigAxes.All, 25)]
    [InlineData(1, 1, 180, RigAxes.X | RigAxes.Z, 0)]
    public void An_aim_turns_by_its_weights_and_does_not_creep_on_from_frame_to_frame(float source, float rig, float limit, RigAxes axes, float degrees)
    {
        MultiAimConstraint aim = Add<MultiAimConstraint>();
        (aim.Constrained, aim.Limit, aim.Axes, _rig.Weight) = (_upper, limit, axes, rig);
        aim.Sources.Add(new RigSource(_target, source));
        _target.Position = _upper.Position + Vector3.Transform(Vector3.UnitZ * 5, Turn.Euler(0, 60, 0));
        // The target lies 60 degrees to the side. The expected turn is that angle times both
        // weights, as in 0.5 * 0.5 * 60 = 15, or the limit where that is smaller. Five frames pass
        // before the check, so a turn added onto the last frame's result would show up as a larger
        // angle.
        Run();
        Assert.Equal(degrees, _upper.LocalAngles.Y, 0.05f);
    }

    [Theory, InlineData(1), InlineData(-1)]
    public void An_arm_reaches_its_target_with_the_elbow_towards_the_hint(float side)
    {
        TwoBoneIKConstraint reach = Add<TwoBoneIKConstraint>();
        (reach.Root, reach.Mid, reach.Tip, reach.Target, reach.Hint) = (_upper, _lower, _hand, _target, Node(_root, new(side, 1, 0)));
        _target.SetPose(new Vector3(0, 1.2f, 0.35f), Turn.Euler(10, 20, 30));
        Run();
        Assert.InRange(Vector3.Distance(_hand.Position, _target.Position), 0, 1e-3f);
        Assert.InRange(Turn.Between(_hand.Up, _target.Up), 0, 0.1f);
        // Shoulder and target are 0.403 apart and each bone is sqrt(0.1) long, so the elbow stands
        // about 0.244 off the line between them, on the side of the hint.
        Assert.InRange(_lower.Position.X * side, 0.2f, 0.3f);

        // The target is out of reach: the arm points at it, and keeps its length.
        _target.Position = new Vector3(3, 1, 0);
        Run();
        Assert.InRange(Vector3.Distance(_hand.Position, new Vector3(2 * MathF.Sqrt(0.1f), 1, 0)), 0, 1e-3f);
    }

    private static Transform Node(Transform parent, Vector3 place)
    {
        Transform node = Scene.Create("node", parent).Transform;
        node.LocalPosition = place;
        return node;
    }

    private T Add<T>() where T : RigConstraint, new() => Scene.Create("constraint", _rig.Transform).Add<T>();

    private void Run()
    {
        _builder.Build();
        for (int frame = 0; frame < 5; frame++)
            _host.StepFrame(0.02f);
    }
}
