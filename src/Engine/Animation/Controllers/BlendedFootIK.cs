namespace Vantrel.Engine;

/// <summary>
/// Places a person's feet at the mean of their positions in the blended clips. The mean of the joints' angles does not lead there: two legs
/// that reach out in different directions make one that goes into the ground.
/// </summary>
internal sealed class BlendedFootIK
{
    /// <summary>Weight above which a clip counts as the only one.</summary>
    private const float Alone = 0.99f;

    private static readonly HumanBone[][] Legs =
    [
        [HumanBone.Hips, HumanBone.LeftUpperLeg, HumanBone.LeftLowerLeg, HumanBone.LeftFoot],
        [HumanBone.Hips, HumanBone.RightUpperLeg, HumanBone.RightLowerLeg, HumanBone.RightFoot]
    ];

    private readonly Humanoid _person;

    private BlendedFootIK(Humanoid person) => _person = person;

    /// <summary>Null if the model is no person or lacks a part of a leg.</summary>
    public static BlendedFootIK? For(Humanoid? person) =>
        person is not null && Legs.SelectMany(static leg => leg).All(bone => person[bone] is not null) ? new BlendedFootIK(person) : null;

    /// <summary>
    /// Moves the feet to the mean of their positions in these clips. Must be called after the pose of the clips has been applied.
    /// </summary>
    public void Place(List<WeightedClip> clips)
    {
        if (clips.Count == 0 || clips.Exists(static clip => clip.Weight > Alone))
            return;

        foreach (HumanBone[] leg in Legs)
        {
            Vector4 sum = default;
            foreach (WeightedClip clip in clips)
                sum += new Vector4(AnkleIn(clip.Clip, clip.Clip.SecondsAt(clip.To), leg), 1) * clip.Weight;

            Transform foot = _person[leg[3]]!, root = _person.Transform;
            Quaternion turn = foot.Rotation;
            TwoBoneIK.Solve(_person[leg[1]]!, _person[leg[2]]!, foot, root.ToWorld(sum.AsVector3() / sum.W), root.Forward);
            foot.Rotation = turn;
        }
    }

    /// <summary>Position of the ankle in a clip, in the figure's axes.</summary>
    private Vector3 AnkleIn(BoundClip clip, float seconds, HumanBone[] leg)
    {
        Vector3 position = clip.TrackOf(HumanBone.Hips)?.Position?.At(seconds) * _person.HipHeight ?? _person.RestPositionOf(HumanBone.Hips);
        Quaternion turn = Quaternion.Identity;
        for (int joint = 0; joint < leg.Length - 1; joint++)
        {
            turn *= clip.TrackOf(leg[joint])?.Rotation?.At(seconds) ?? Quaternion.Identity;
            position += Vector3.Transform(_person.RestPositionOf(leg[joint + 1]) - _person.RestPositionOf(leg[joint]), turn);
        }

        return position;
    }
}
