namespace Vantrel.ContentBuilder;

/// <summary>A bone of the game's own people. In the rest pose, the arms lie along X.</summary>
/// <param name="Parent">Number of the parent bone; -1 for the hips.</param>
public sealed record PersonBone(string Name, int Parent, Vector3 Rest)
{
    /// <summary>The bone's pose while the skin is made: with the arms half down, shoulders come out round in both directions.</summary>
    public Matrix4x4 Made { get; init; } = Matrix4x4.CreateTranslation(Rest);
}

/// <summary>The bones of a person of the usual height, with a headset's cable that swings.</summary>
public static class Skeleton
{
    public const float Height = 1.78f, HipHeight = 0.96f, LegLength = 0.84f;
    public const float UpperArm = 0.29f, LowerArm = 0.26f;

    /// <summary>Degrees by which the arms hang while the skin is made.</summary>
    public const float ArmsDown = 45;

    public static readonly Vector3 Shoulder = new(0.185f, 1.435f, -0.01f);

    /// <summary>The middle of the head, as high as the eyes. Heads are made around this.</summary>
    public static readonly Vector3 HeadCenter = new(0, 1.668f, 0.012f);

    /// <summary>Points of the headset's cable, from the left ear down to the chest.</summary>
    public static readonly Vector3[] Cable =
    [
        new(-0.102f, 1.62f, 0.012f), new(-0.108f, 1.565f, 0.035f), new(-0.112f, 1.515f, 0.078f), new(-0.114f, 1.46f, 0.122f),
        new(-0.114f, 1.395f, 0.15f), new(-0.114f, 1.33f, 0.16f)
    ];

    public static readonly IReadOnlyList<PersonBone> Bones = Make();

    public static int NumberOf(string name) => Bones.Index().First(bone => bone.Item.Name == name).Index;
    public static int NumberOf(HumanBone bone) => NumberOf(bone.ToString());

    /// <summary>A position on the right arm while the skin is made, from its distances along the arm and above it.</summary>
    public static Vector3 OnArm(float along, float above = 0) => Shoulder + Vector3.Transform(new Vector3(along, above, 0), Turn.Euler(0, 0, -ArmsDown));

    /// <summary>The skeleton as nodes at rest, in the order of <see cref="Bones"/>; the first holds all others.</summary>
    /// <param name="axes">Rotation of each bone in the figure, if it has any.</param>
    public static GlbNode[] Nodes(float scale, Quaternion[]? axes = null)
    {
        GlbNode[] nodes = [.. Bones.Select((bone, number) =>
        {
            Quaternion back = axes is null || bone.Parent < 0 ? Quaternion.Identity : Quaternion.Conjugate(axes[bone.Parent]);
            Vector3 way = bone.Rest - (bone.Parent < 0 ? default : Bones[bone.Parent].Rest);
            return new GlbNode(bone.Name) { Position = Vector3.Transform(way * scale, back), Rotation = back * (axes?[number] ?? Quaternion.Identity) };
        })];
        for (int i = 1; i < nodes.Length; i++)
            nodes[Bones[i].Parent].Children.Add(nodes[i]);
        return nodes;
    }

    /// <summary>Path of a bone, such as "Hips/Spine/Chest".</summary>
    public static string PathOf(int bone) => Bones[bone].Parent < 0 ? Bones[bone].Name : $"{PathOf(Bones[bone].Parent)}/{Bones[bone].Name}";

    private static List<PersonBone> Make()
    {
        var bones = new List<PersonBone>();
        int hips = Add("Hips", -1, new(0, HipHeight, 0));
        int chest = Add("Chest", Add("Spine", hips, new(0, 1.08f, -0.01f)), new(0, 1.25f, -0.01f));
        int head = Add("Head", Add("Neck", chest, new(0, 1.49f, -0.015f)), new(0, 1.59f, 0));
        foreach ((string name, float side) in ((string, float)[])[("Left", -1), ("Right", 1)])
        {
            var mirror = new Vector3(side, 1, 1);
            Add($"{name}Eye", head, HeadCenter + new Vector3(side * Face.EyesApart, 0, 0.07f));
            Add($"{name}Foot", Add($"{name}LowerLeg", Add($"{name}UpperLeg", hips, new(side * 0.095f, 0.92f, 0)), new(side * 0.1f, 0.5f, 0.01f)),
                new(side * 0.105f, 0.08f, -0.01f));
            int arm = chest;
            foreach ((string part, float along) in ((string, float)[])[("UpperArm", 0), ("LowerArm", UpperArm), ("Hand", UpperArm + LowerArm)])
            {
                arm = Add(name + part, arm, (Shoulder + Vector3.UnitX * along) * mirror);
                bones[arm] = bones[arm] with { Made = Matrix4x4.CreateRotationZ(-side * ArmsDown * Turn.ToRadians) * Matrix4x4.CreateTranslation(OnArm(along) * mirror) };
            }
        }

        for (int link = 0, above = head; link < Cable.Length; link++)
            above = Add($"Cable{link}", above, Cable[link]);
        return bones;

        int Add(string name, int parent, Vector3 rest)
        {
            bones.Add(new PersonBone(name, parent, rest));
            return bones.Count - 1;
        }
    }
}
