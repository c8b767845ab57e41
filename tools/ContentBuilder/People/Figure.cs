namespace Vantrel.ContentBuilder;

/// <summary>A whole person as a model: the skeleton, and body and face in all levels of detail.</summary>
public sealed class Figure
{
    /// <summary>The materials of a figure, in the order in which the meshes use them.</summary>
    public static readonly FigureMaterial[] Materials = [new("cloth", 0.95f, Weave), new("leather", 0.55f, Grain), new("skin", 0.62f, null), new("eyes", 0.12f, null)];

    /// <summary>Rotation of each bone in the figure at rest.</summary>
    private readonly Quaternion[] _axes;

    public Figure(PersonFile person)
    {
        Scale = person.Height / Skeleton.Height;
        var face = new Face(person);
        FieldHead? head = person.Kit is null ? null : new FieldHead(person, face.Piece);
        (HasCable, _axes) = (head is null, [.. Skeleton.Bones.Index()
            .Select(bone => person.TurnedBones ? Turn.Euler(bone.Index * 37 + 20, bone.Index * 71, 90) : Quaternion.Identity)]);
        BodyPiece[] worn = head is null ? [.. Uniform.Pieces(person), .. new Headgear(person).Pieces] : [.. new FieldUniform(person).Pieces, .. head.Pieces];
        Sdf whole = SdfShapes.SmoothUnion(0, [face.Piece.Solid, .. worn.Where(piece => piece.Levels > 1).Select(piece => piece.Solid)]);
        for (int level = 0; level < SkinMesh.Levels; level++)
        {
            string ending = level == 0 ? "" : $"{level}";
            SkinMesh skin = SkinMesh.Of([head?.Skin ?? face.Piece], level, whole);
            (string, SkinMesh)[] shapes = level == 0 ? [.. Mood.Expressions.Select(look => (look.Name, face.Finish(skin, 0, look.Mood)))] : [];
            Bodies.Add(SkinMesh.Of(worn, level, whole).ToMesh($"Body{ending}", Scale));
            Faces.Add(face.Finish(skin, level, new Mood()).ToMesh($"Face{ending}", Scale, shapes));
        }

        foreach (Bone[] bones in Bodies.Concat(Faces).Select(mesh => mesh.Bones))
        {
            for (int i = 0; i < bones.Length; i++)
                bones[i] = bones[i] with { InverseBindPose = bones[i].InverseBindPose * Matrix4x4.CreateFromQuaternion(Quaternion.Conjugate(_axes[i])) };
        }
    }

    public float Scale { get; }

    /// <summary>Whether the person wears a headset, which has a cable.</summary>
    public bool HasCable { get; }

    /// <summary>One mesh for each level of detail, the finest first.</summary>
    public List<Mesh> Bodies { get; } = [];

    /// <inheritdoc cref="Bodies"/>
    public List<Mesh> Faces { get; } = [];

    /// <summary>Makes a GLB model of the figure. Its first root holds and rotates the skeleton; each of the others shows one mesh.</summary>
    public GlbModel ToModel(float yaw)
    {
        GlbNode[] bones = Skeleton.Nodes(Scale, _axes);
        var figure = new GlbNode("Figure") { Rotation = Turn.Euler(0, yaw, 0), Children = { bones[0] } };
        return new GlbModel
        {
            Materials = [.. Materials.Select(material => material.Name)],
            Roots = [figure, .. Bodies.Select(mesh => Node(mesh, [0, 1])), .. Faces.Select(mesh => Node(mesh, [2, 3]))]
        };

        GlbNode Node(Mesh mesh, int[] materials) => new(mesh.Name) { Mesh = mesh, Materials = materials, Bones = bones };
    }

    /// <summary>Twill: ribs that run aslant.</summary>
    private static float Weave(Vector2 place) => 0.63f + 0.1f * Sin((place.X + place.Y) * Tau * 28) + 0.48f * Noise.Tiled(place, 24, 3);

    private static float Grain(Vector2 place) => 0.68f + 0.4f * Noise.Tiled(place, 12, 4);
}

/// <param name="Pattern">Brightness at a position of a square that tiles. The colour comes from the vertices of the mesh.</param>
public sealed record FigureMaterial(string Name, float Roughness, Func<Vector2, float>? Pattern)
{
    private const int Pixels = 256;

    public Texture? Bake() => Pattern is null
        ? null
        : TextureCompressor.Colour(Name, Picture.Of(Pixels, Pixels, (x, y) => new Vector4(new Vector3(Pattern(new Vector2(x, y) / Pixels)), 1)), TextureWrap.Repeat);
}
