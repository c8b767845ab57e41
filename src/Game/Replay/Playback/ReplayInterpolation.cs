using Frontend.Runtime.Impl.GameImpl.Extension;
using Battle = Network.Battle;

namespace Vantrel.Core.Replay;

/// <summary>Interpolates between recorded poses, and applies them to bodies.</summary>
internal static class ReplayInterpolation
{
    public static Vector3 Lerp(Battle.Vector3 from, Battle.Vector3 to, float t) => Vector3.Lerp(BattleExtension.ToQuelt(from), BattleExtension.ToQuelt(to), t);

    public static Quaternion Slerp(Battle.Quaternion from, Battle.Quaternion to, float t) =>
        Quaternion.Normalize(Quaternion.Slerp(BattleExtension.ToQuelt(from), BattleExtension.ToQuelt(to), t));

    /// <summary>Takes the body from physics: the unit's driver moves it.</summary>
    public static void MakeKinematic(RigidBody body)
    {
        body.IsKinematic = true;
        body.Interpolation = Interpolation.None;
    }

    /// <summary>Leaves the body of a dying unit to physics, at its present speed.</summary>
    public static void MakeDynamic(RigidBody body)
    {
        (Vector3 velocity, Vector3 angularVelocity) = (body.Velocity, body.AngularVelocity);
        body.IsKinematic = false;
        body.Interpolation = Interpolation.Interpolate;
        (body.Velocity, body.AngularVelocity) = (velocity, angularVelocity);
    }

    public static void SetState(RigidBody body, Vector3 position, Quaternion rotation, Vector3 velocity, Vector3 angularVelocity)
    {
        body.SetPose(position, rotation);
        body.Velocity = velocity;
        body.AngularVelocity = angularVelocity;
    }

    /// <summary>Places a body at the pose of a record, if that is valid.</summary>
    public static void SetState(RigidBody? body, Network.Replay.ReplayKeyframeVehicle state)
    {
        if (body is not null && Plausible.IsPose(state.Position, state.Rotation))
            SetState(body, BattleExtension.ToQuelt(state.Position!), Quaternion.Normalize(BattleExtension.ToQuelt(state.Rotation!)), state.Velocity.ToPoint(), state.AngularVelocity.ToPoint());
    }
}
