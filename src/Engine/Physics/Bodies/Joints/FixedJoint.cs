using Jitter2.Dynamics.Constraints;

namespace Vantrel.Engine;

/// <summary>Welds the body to another one or to the world, until the load exceeds the breaking force.</summary>
public sealed class FixedJoint : Joint
{
    private BallSocket? _socket;

    private protected override float Impulse => ((Vector3)_socket!.Impulse).Length();

    private protected override void Build(in JointFrame frame)
    {
        _socket = frame.AddSocket();
        FixedAngle angle = frame.Add<FixedAngle>();
        angle.Initialize();
        angle.Softness = frame.AngularSoftness;
    }
}
