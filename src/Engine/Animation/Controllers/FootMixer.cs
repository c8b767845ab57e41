namespace Vantrel.Engine;

/// <summary>
/// Puts a person's feet at the mean of the places that mixed clips give them. The mean of the joints' angles does not lead there: two
/// legs that reach out in different directions make one that goes into the ground.
/// </summary>
internal sealed class FootMixer
{
    /// <summary>A clip that has so much of the weight is as good as alone.</summary>
    private const float Alone = 0.99f;

    private static readonly HumanBone[][] Legs =
    [
        [HumanBone.Hips, HumanBone.LeftUpperLeg, HumanBone.LeftLowerLeg, HumanBone.LeftFoot],
        [HumanBone.Hips, HumanBone.RightUpperLeg, HumanBone.RightLowerLeg, HumanBone.RightFoot]
    ];

    private readonly Humanoid _person;

    private FootMixer(Humanoid person) => _person = person;

    /// <summary>Null for a model without both legs.</summary>
    public static FootMixer? For(Humanoid? person) => person is not null && Legs.SelectMany(static leg => leg).All(bone => person[bone] is not null) ? new FootMixer(person) : null;

    /// <summary>When the pose of these clips has been shown.</summary>
    public void Place(List<ClipShare> shares)
    {
        if (shares.Count == 0 || shares.Exists(static share => share.Weight > Alone))
            return;

        foreach (HumanBone[] leg in Legs)
        {
            Vector4 sum = default;
            foreach (ClipShare share in shares)
                sum += new Vector4(AnkleIn(share.Clip, share.Clip.SecondsAt(share.To), leg), 1) * share.Weight;

            Transform foot = _person[leg[3]]!, root = _person.Transform;
            Quaternion turn = foot.Rotation;
            TwoBoneReach.Solve(_person[leg[1]]!, _person[leg[2]]!, foot, root.ToWorld(sum.AsVector3() / sum.W), root.Forward);
            foot.Rotation = turn;
        }
    }

    /// <summary>In the figure's axes, as clips are.</summary>
    private Vector3 AnkleIn(BoundClip clip, float seconds, HumanBone[] leg)
    {
        Vector3 place = clip.TrackOf(HumanBone.Hips)?.Position?.At(seconds) * _person.HipHeight ?? _person.RestPlaceOf(HumanBone.Hips);
        Quaternion turn = Quaternion.Identity;
        for (int joint = 0; joint < leg.Length - 1; joint++)
        {
            turn *= clip.TrackOf(leg[joint])?.Rotation?.At(seconds) ?? Quaternion.Identity;
            place += Vector3.Transform(_person.RestPlaceOf(leg[joint + 1]) - _person.RestPlaceOf(leg[joint]), turn);
        }

        return place;
    }
}
