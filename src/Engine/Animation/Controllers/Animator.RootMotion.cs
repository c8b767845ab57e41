namespace Vantrel.Engine;

// Root motion: an object takes the steps that the clips record.
public sealed partial class Animator
{
    /// <summary>
    /// Path of the track in which clips record root motion; empty for clips that stay in place. The model itself has no such node. A
    /// <see cref="CharacterController"/> on <see cref="RootMotionTarget"/> makes the steps as far as it can.
    /// </summary>
    public string MotionNode = "";

    /// <summary>Whether the model's steps are only shown, because other code moves the model.</summary>
    public bool StaysInPlace;

    /// <summary>The object that root motion moves: the animator's own, unless that is only a part of something larger.</summary>
    public Transform RootMotionTarget { get => field ?? Transform; set; }

    /// <summary>Applies the root motion of the first layer, also for an unseen model unless <see cref="Culling"/> is Everything.</summary>
    private void ApplyRootMotion()
    {
        if (StaysInPlace || MotionNode.Length == 0 || _layers.Length == 0)
            return;

        Vector3 displacement = Vector3.Zero;
        Quaternion turn = Quaternion.Identity;
        foreach (WeightedClip part in _layers[0].ClipWeights)
        {
            if (MotionOf(part.Clip.Clip) is not { } track)
                continue;

            Motion passed = Between(part.Clip.Clip, track, part.From, part.To);
            displacement += passed.Way * part.Weight;
            turn *= Quaternion.Slerp(Quaternion.Identity, passed.Turn, part.Weight);
        }

        if (displacement == Vector3.Zero && turn.IsIdentity)
            return;

        Transform walker = RootMotionTarget;
        displacement = walker.DirectionToWorld(displacement);
        walker.Rotation = Quaternion.Normalize(walker.Rotation * turn);
        if (walker.Object.Get<CharacterController>() is { } character)
            character.Move(displacement);
        else
            walker.Position += displacement;
    }

    private NodeTrack? MotionOf(AnimationClip clip)
    {
        foreach (NodeTrack track in clip.Nodes)
        {
            if (track.Path == MotionNode)
                return track;
        }

        return null;
    }

    /// <summary>Motion between two normalised times. Each round of a loop goes on where the last has ended.</summary>
    private static Motion Between(AnimationClip clip, NodeTrack track, float from, float to)
    {
        if (!clip.Loops)
            return At(Math.Clamp(from, 0, 1)).Reversed.Then(At(Math.Clamp(to, 0, 1)));

        Motion passed = At(from - MathF.Floor(from)).Reversed, round = At(1).Then(At(0).Reversed);
        int rounds = (int)(MathF.Floor(to) - MathF.Floor(from));
        for (int i = 0; i < Math.Abs(rounds); i++)
            passed = passed.Then(rounds > 0 ? round : round.Reversed);
        return passed.Then(At(to - MathF.Floor(to)));

        Motion At(float fraction) => new(track.Position?.At(fraction * clip.Length) ?? Vector3.Zero, track.Rotation?.At(fraction * clip.Length) ?? Quaternion.Identity);
    }

    /// <summary>Displacement and rotation relative to the start.</summary>
    private readonly record struct Motion(Vector3 Way, Quaternion Turn)
    {
        public Motion Reversed => new(Vector3.Transform(-Way, Quaternion.Conjugate(Turn)), Quaternion.Conjugate(Turn));

        public Motion Then(Motion next) => new(Way + Vector3.Transform(next.Way, Turn), Turn * next.Turn);
    }
}
