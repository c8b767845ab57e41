namespace Vantrel.Core;

public struct TrackSpringConfig
{
    /// <summary>The track node that swings.</summary>
    public SceneObject? TargetGo;
    public RigidBody? ConnectedBody;
}

/// <summary>Lets a node of a track swing on a spring where nothing supports it.</summary>
public sealed class TrackSpring : GameComponent<TrackSpringConfig>
{
    private RigidBody? _rigid;
    private SpringJoint? _spring;

    public override void OnActivate()
    {
        base.OnActivate();
        SceneObject node = Config.TargetGo!;
        if (node.Get<RigidBody>() is not null)
            return;

        _rigid = node.Add<RigidBody>(static body =>
        {
            body.Drag = 5;
            body.AngularDrag = 0;
            body.FreezeRotation = true;
        });
        _spring = node.Add<SpringJoint>(joint =>
        {
            joint.ConnectedBody = Config.ConnectedBody;
            joint.Spring = 5000;
            joint.MaxDistance = 0.015f;
        });
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        _spring?.Remove();
        _rigid?.Remove();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _spring = null;
        _rigid = null;
    }
}

/// <summary>All swinging nodes of one track.</summary>
public sealed class TrackSpringGroup : GameComponent;
