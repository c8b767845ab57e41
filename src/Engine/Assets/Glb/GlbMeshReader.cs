/*
 * Joins the triangle primitives of one glTF mesh into single vertex and index arrays, mirrored in
 * Z and with V turned over. Read first passes the primitives to OwnerOf, which finds those with
 * the same attributes, so that shared corners are stored once, and fills _owners, _counts, _starts
 * and _corners. The later steps depend on these lists: Join puts an attribute in the order of the
 * owners, and ReadIndices moves a primitive's indices to where its owner's corners begin. Data
 * that does not fit together ends in a BadDataException.
 */
using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>Reads one mesh of a file, with a submesh for each primitive that is a list of triangles.</summary>
internal sealed class GlbMeshReader(GlbFile file, GltfMesh source)
{
    private const int MaxCorners = 50_000_000;

    /// <summary>
    /// The order matters: submesh i comes from piece i, and GlbReader lists the materials by
    /// running Drawn over the same mesh.
    /// </summary>
    private readonly List<GltfPrimitive> _pieces = [.. Drawn(source)];

    /// <summary>Primitives with corners of their own. All other primitives share the corners of one of these.</summary>
    private readonly List<GltfPrimitive> _owners = [];

    /// <summary>For each owner its number of corners, and the index of the first.</summary>
    private readonly List<int> _counts = [], _starts = [];
    private int _corners;

    /// <summary>The primitives that are read: lists of triangles.</summary>
    public static IEnumerable<GltfPrimitive> Drawn(GltfMesh mesh) =>
        (mesh.Primitives ?? []).Where(static piece => piece is { Attributes: not null } && (piece.Mode ?? GltfPrimitive.Triangles) == GltfPrimitive.Triangles);

    public Mesh Read(Bone[] bones)
    {
        int[] owners = [.. _pieces.Select(OwnerOf)];
        Vector3[] positions = Join<Vector3>("POSITION");
        if (positions.Length != _corners)
            throw new BadDataException($"the mesh '{source.Name}' has pieces without positions");

        int[] indices = ReadIndices(owners, out SubMesh[] subMeshes);
        return new Mesh(Turned(positions), indices)
        {
            Normals = Turned(Join<Vector3>("NORMAL")),
            Tangents = Turned(Join<Vector4>("TANGENT")),
            Uv = Turned(Join<Vector2>("TEXCOORD_0")),
            Uv2 = Turned(Join<Vector2>("TEXCOORD_1")),
            Colors = Join("COLOR_0", Color.White),
            SubMeshes = subMeshes,
            Bones = bones,
            BoneNumbers = bones.Length > 0 ? ReadBoneNumbers(bones.Length) : [],
            BoneWeights = bones.Length > 0 ? ReadBoneWeights() : [],
            BlendShapes = ReadBlendShapes()
        };
    }

    /// <summary>
    /// Mirrors positions, normals and the offsets of blend shapes. It edits the array in place and
    /// returns the same one, so a second call would undo the first.
    /// </summary>
    private static Vector3[] Turned(Vector3[] values)
    {
        foreach (ref Vector3 value in values.AsSpan())
            value.Z = -value.Z;
        return values;
    }

    /// <summary>W is the sign of the bitangent, which mirroring changes.</summary>
    private static Vector4[] Turned(Vector4[] tangents)
    {
        foreach (ref Vector4 tangent in tangents.AsSpan())
            tangent = tangent with { Z = -tangent.Z, W = -tangent.W };
        return tangents;
    }

    /// <summary>
    /// V counts from the other edge: 0.25 becomes 0.75.
    /// </summary>
    private static Vector2[] Turned(Vector2[] uvs)
    {
        foreach (ref Vector2 uv in uvs.AsSpan())
            uv.Y = 1 - uv.Y;
        return uvs;
    }

    /// <summary>
    /// Attribute names are unique within a primitive, so equal counts and no pair of name and
    /// accessor left over mean the same set, whatever its order.
    /// </summary>
    private static bool SameCorners(GltfPrimitive a, GltfPrimitive b) =>
        a.Attributes!.Count == b.Attributes!.Count && !a.Attributes.Except(b.Attributes).Any() && (a.Targets?.Length ?? 0) == (b.Targets?.Length ?? 0);

    /// <summary>
    /// Gives the index in _owners, adding the piece if no earlier one matches. Pieces with 100 and
    /// 50 corners start at 0 and 100 and bring _corners to 150; a third that matches the first
    /// returns 0 and adds nothing.
    /// </summary>
    private int OwnerOf(GltfPrimitive piece)
    {
        int owner = _owners.FindIndex(known => SameCorners(known, piece));
        if (owner >= 0)
            return owner;

        int count = piece.Attributes!.TryGetValue("POSITION", out int accessor) ? GlbFile.Item(file.Description.Accessors, accessor, "accessor").Count : 0;
        // The limit is for the sum over the owners. Subtracting from it cannot overflow, while
        // adding a huge count to _corners could.
        if (count < 0 || count > MaxCorners - _corners)
            throw new BadDataException($"the mesh '{source.Name}' has more than {MaxCorners} corners");

        _owners.Add(piece);
        _counts.Add(count);
        _starts.Add(_corners);
        _corners += count;
        return _owners.Count - 1;
    }

    /// <summary>Reads one attribute of all corners; empty if no primitive has it.</summary>
    private T[] Join<T>(string attribute, T fallback = default) where T : unmanaged =>
        Join(_owners.Select(owner => owner.Attributes!.TryGetValue(attribute, out int accessor) ? accessor : (int?)null), fallback);

    /// <summary>
    /// Takes one accessor for each owner, in the order of _owners. Null marks an owner without the
    /// attribute, whose corners get the fallback.
    /// </summary>
    private T[] Join<T>(IEnumerable<int?> accessors, T fallback = default) where T : unmanaged
    {
        T[]?[] parts = [.. accessors.Select(accessor => accessor is { } number ? file.Values(number, fallback) : null)];
        // Also true without any owners, so a single part that gets past this line is not null.
        if (parts.All(static part => part is null))
            return [];

        for (int i = 0; i < parts.Length; i++)
        {
            if (parts[i] is { } part && part.Length != _counts[i])
                throw new BadDataException($"the mesh '{source.Name}' has {_counts[i]} positions but {part.Length} other values for them");
        }

        if (parts.Length == 1)
            return parts[0]!;

        T[] all = new T[_corners];
        for (int i = 0; i < parts.Length; i++)
        {
            if (parts[i] is { } part)
                part.CopyTo(all, _starts[i]);
            else
                all.AsSpan(_starts[i], _counts[i]).Fill(fallback);
        }

        return all;
    }

    private int[] ReadIndices(int[] owners, out SubMesh[] subMeshes)
    {
        var indices = new List<int>();
        subMeshes = new SubMesh[_pieces.Count];
        for (int i = 0; i < _pieces.Count; i++)
        {
            int corners = _counts[owners[i]], first = _starts[owners[i]], start = indices.Count;
            int[] own = _pieces[i].Indices is { } accessor ? file.Integers(accessor, 1) : EachOnce(corners);
            foreach (ref int index in own.AsSpan())
            {
                // The cast turns negative numbers into huge ones, so one comparison covers both
                // ends. It has to precede the shift below, as corners counts only those of this
                // owner.
                if ((uint)index >= (uint)corners)
                    throw new BadDataException($"the mesh '{source.Name}' has a triangle with corner {index} of {corners}");
                // From the piece's own numbering to that of the joined arrays: corner 5 of an
                // owner that starts at 100 becomes 105.
                index += first;
            }

            // The file's fronts run counter-clockwise, ours clockwise. Mirroring the whole space does not change how they look.
            for (int k = 0; k + 2 < own.Length; k += 3)
                (own[k + 1], own[k + 2]) = (own[k + 2], own[k + 1]);

            // Leaves out one or two indices that make no full triangle: 8 become 6.
            int whole = own.Length - own.Length % 3;
            subMeshes[i] = new SubMesh(start, whole);
            if (_pieces.Count == 1 && whole == own.Length)
                return own;
            indices.AddRange(own.AsSpan(0, whole));
        }

        return [.. indices];
    }

    /// <summary>
    /// Without indices the corners are used in turn: 0, 1 and 2 form the first triangle.
    /// </summary>
    private int[] EachOnce(int corners)
    {
        file.ReserveMemory((long)corners * sizeof(int));
        return [.. Enumerable.Range(0, corners)];
    }

    /// <summary>
    /// An owner without JOINTS_0 is an error here. Join would fill the gap with its fallback and
    /// tie those corners to bone 0.
    /// </summary>
    private BoneNumbers[] ReadBoneNumbers(int bones)
    {
        var all = new List<BoneNumbers>();
        foreach (GltfPrimitive owner in _owners)
        {
            if (!owner.Attributes!.TryGetValue("JOINTS_0", out int accessor))
                throw new BadDataException($"the mesh '{source.Name}' has bones, but not for all of its pieces");

            int[] numbers = file.Integers(accessor, 4);
            // Tested before the casts to ushort below, which would cut off a number that is
            // negative or too large.
            if (numbers.Any(number => (uint)number >= (uint)bones))
                throw new BadDataException($"the mesh '{source.Name}' follows a bone that it has not got");
            for (int i = 0; i < numbers.Length; i += 4)
                all.Add(new BoneNumbers((ushort)numbers[i], (ushort)numbers[i + 1], (ushort)numbers[i + 2], (ushort)numbers[i + 3]));
        }

        return all.Count == _corners ? [.. all] : throw new BadDataException($"the mesh '{source.Name}' has bones for some corners only");
    }

    /// <summary>
    /// Weights of (2, 1, 1, 0) have the sum 4 and become (0.5, 0.25, 0.25, 0). If only some owners
    /// have weights, Join gives the others zeros, which end as (1, 0, 0, 0).
    /// </summary>
    private Vector4[] ReadBoneWeights()
    {
        Vector4[] weights = Join<Vector4>("WEIGHTS_0");
        if (weights.Length != _corners)
            throw new BadDataException($"the mesh '{source.Name}' has bones without weights");

        // Normalise the weights, which were rounded when they were packed. A corner without weights follows its first bone.
        foreach (ref Vector4 weight in weights.AsSpan())
            weight = Vector4.Dot(weight, Vector4.One) is > 0 and var sum ? weight / sum : Vector4.UnitX;
        return weights;
    }

    private BlendShape[] ReadBlendShapes()
    {
        // Owners can differ in their number of shapes, so the largest counts. One with fewer
        // contributes zeros, which leave its corners in place. Max would throw on an empty list.
        int count = _owners.Count > 0 ? _owners.Max(static owner => owner.Targets?.Length ?? 0) : 0;
        var shapes = new BlendShape[count];
        for (int shape = 0; shape < count; shape++)
        {
            Vector3[] positions = Join<Vector3>(Targets("POSITION")), normals = Join<Vector3>(Targets("NORMAL"));
            string[] names = source.Extras?.TargetNames ?? [];
            if (positions.Length != _corners)
                throw new BadDataException($"the mesh '{source.Name}' has a shape {shape} that moves nothing");
            shapes[shape] = new BlendShape(shape < names.Length ? names[shape] ?? "" : "", Turned(positions))
            {
                Normals = Turned(normals)
            };

            IEnumerable<int?> Targets(string attribute) => _owners.Select(owner =>
                owner.Targets is { } targets && shape < targets.Length && targets[shape] is { } target && target.TryGetValue(attribute, out int accessor) ? accessor : (int?)null);
        }

        return shapes;
    }
}
