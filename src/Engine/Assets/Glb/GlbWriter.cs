/*
 * Turns a model into the bytes of one GLB file: a header, a JSON chunk that describes the scene
 * and, if there is data, a chunk of raw numbers. Each call uses a writer of its own, whose lists
 * grow as items are added; an item's place in its list is the number by which others refer to it.
 * Nodes go first, because skins and clips look them up, then meshes and skins, then clips.
 * Geometry and motion are converted to glTF's conventions in copies, so the model stays unchanged.
 */
using System.Buffers.Binary;
using System.Runtime.InteropServices;
using System.Text.Json;

namespace Vantrel.Engine;

/// <summary>Writes models as GLB files that modelling programs open, and that <see cref="GlbReader"/> reads back.</summary>
public sealed class GlbWriter
{
    private readonly GlbModel _model;
    /// <summary>
    /// Grows only in AddAccessor, which keeps its length a multiple of 4. Views start at such
    /// offsets, and Join relies on it for the chunk's length.
    /// </summary>
    private readonly MemoryStream _binary = new();
    private readonly List<GltfNode> _nodes = [];
    private readonly List<GltfMesh> _meshes = [];
    private readonly List<GltfSkin> _skins = [];
    private readonly List<GltfAccessor> _accessors = [];
    private readonly List<GltfBufferView> _views = [];
    /// <summary>
    /// Index in _nodes of each node of the model.
    /// </summary>
    private readonly Dictionary<GlbNode, int> _numbers = [];
    /// <summary>
    /// Nodes by the names from the root down, joined by slashes, which is how clips name them.
    /// </summary>
    private readonly Dictionary<string, GlbNode> _paths = [];
    /// <summary>
    /// The primitives of each mesh before materials are set, so that its corners are stored once
    /// however often it is painted.
    /// </summary>
    private readonly Dictionary<Mesh, GltfPrimitive[]> _pieces = [];
    private readonly Dictionary<(Mesh Mesh, string Materials), int> _meshNumbers = [];

    private GlbWriter(GlbModel model) => _model = model;

    public static byte[] Write(GlbModel model) => new GlbWriter(model).Write();

    /// <summary>A file of meshes alone, each on a node with its name.</summary>
    public static byte[] Write(params Mesh[] meshes) =>
        Write(new GlbModel { Roots = [.. meshes.Select(static mesh => new GlbNode(mesh.Name) { Mesh = mesh })] });

    private byte[] Write()
    {
        int[] roots = AddNodes(_model.Roots, "");
        // A second pass, since the bones of a skin may stand anywhere in the tree and need their
        // numbers first.
        foreach ((GlbNode node, int number) in _numbers)
        {
            if (node.Mesh is { } mesh)
                (_nodes[number].Mesh, _nodes[number].Skin) = (MeshNumber(mesh, node.Materials), SkinNumber(node));
        }

        // The order of these members matters: AddClip still adds accessors, views and bytes, so
        // Animations must be evaluated before Accessors, BufferViews and Buffers take their
        // copies.
        var gltf = new Gltf
        {
            Asset = new GltfAsset("2.0", null),
            Scene = 0,
            Scenes = [new GltfScene(Some(roots))],
            Animations = Some([.. _model.Clips.Select(AddClip)]),
            Materials = Some([.. _model.Materials.Select(static name => new GltfMaterial(name))]),
            Nodes = Some([.. _nodes]),
            Meshes = Some([.. _meshes]),
            Skins = Some([.. _skins]),
            Accessors = Some([.. _accessors]),
            BufferViews = Some([.. _views]),
            Buffers = _binary.Length > 0 ? [new GltfBuffer(_binary.Length)] : null
        };
        return Join(JsonSerializer.SerializeToUtf8Bytes(gltf, GltfJson.Default.Gltf), _binary.ToArray());
    }

    /// <summary>Returns null for an empty list, which the format does not allow.</summary>
    private static T[]? Some<T>(T[] items) => items.Length > 0 ? items : null;

    private static byte[] Join(byte[] json, byte[] binary)
    {
        // Rounds the JSON up to a multiple of 4, as chunks need: 5 bytes take 8, and 8 stay 8. The
        // file header has 12 bytes and each chunk header 8.
        int jsonLength = (json.Length + 3) / 4 * 4, length = 12 + 8 + jsonLength + (binary.Length > 0 ? 8 + binary.Length : 0);
        byte[] file = new byte[length];
        BinaryPrimitives.WriteUInt32LittleEndian(file, GlbFile.Magic);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(4), 2);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(8), length);

        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(12), jsonLength);
        BinaryPrimitives.WriteUInt32LittleEndian(file.AsSpan(16), GlbFile.JsonChunk);
        // Spaces fill the padding behind the text, since zeros would not be valid JSON.
        file.AsSpan(20, jsonLength).Fill((byte)' ');
        json.CopyTo(file, 20);

        if (binary.Length > 0)
        {
            BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(20 + jsonLength), binary.Length);
            BinaryPrimitives.WriteUInt32LittleEndian(file.AsSpan(24 + jsonLength), GlbFile.BinaryChunk);
            binary.CopyTo(file, 28 + jsonLength);
        }

        return file;
    }

    /// <summary>
    /// Adds the nodes and everything below them, and returns the numbers of these siblings alone,
    /// for their parent or the scene.
    /// </summary>
    private int[] AddNodes(List<GlbNode> nodes, string path)
    {
        int[] numbers = new int[nodes.Count];
        for (int i = 0; i < numbers.Length; i++)
        {
            GlbNode node = nodes[i];
            var written = new GltfNode { Name = node.Name };
            // The number is taken before the children are added, so a parent precedes them in the
            // list; its Children are filled in after the recursion.
            numbers[i] = _nodes.Count;
            _nodes.Add(written);
            // Throws if a node occurs twice in the tree, which also ends the recursion if a node
            // contains itself.
            _numbers.Add(node, numbers[i]);
            // A clip could not tell two nodes with one path apart. Siblings therefore need
            // different names, and a root "A/B" also collides with a child "B" of "A".
            if (!_paths.TryAdd(path + node.Name, node))
                throw new ArgumentException($"The model has two nodes '{path}{node.Name}'.");

            // Position, rotation and scale are left out if they have the default that glTF assumes
            // for a missing value.
            if (node.Position != Vector3.Zero && GlbReader.FlipHandedness(node.Position) is var p)
                written.Translation = [p.X, p.Y, p.Z];
            if (node.Rotation != Quaternion.Identity && GlbReader.FlipHandedness(node.Rotation) is var r)
                written.Rotation = [r.X, r.Y, r.Z, r.W];
            if (node.Scale != Vector3.One)
                written.Scale = [node.Scale.X, node.Scale.Y, node.Scale.Z];
            written.Children = Some(AddNodes(node.Children, $"{path}{node.Name}/"));
        }

        return numbers;
    }

    /// <summary>Materials belong to the mesh in this format, so a mesh in two paints is listed twice; its data is shared.</summary>
    private int MeshNumber(Mesh mesh, int[] materials)
    {
        (Mesh, string) key = (mesh, string.Join(',', materials));
        // The key holds the materials as text, such as "0,2", because arrays compare by reference
        // and equal lists would not match.
        if (_meshNumbers.TryGetValue(key, out int number))
            return number;

        if (!_pieces.TryGetValue(mesh, out GltfPrimitive[]? pieces))
            _pieces.Add(mesh, pieces = AddPieces(mesh));
        // Copies only refer to the same accessors. A part without a material, or with a negative
        // one, gets null: materials 3,-1 on three parts give 3, null, null.
        GltfPrimitive[] painted = [.. pieces.Select((piece, i) => new GltfPrimitive
        {
            Attributes = piece.Attributes,
            Indices = piece.Indices,
            Targets = piece.Targets,
            Material = i < materials.Length && materials[i] >= 0 ? materials[i] : null
        })];

        // The names stand in the order of the primitives' targets, which is what links a name to
        // its shape.
        GltfMeshExtras? extras = mesh.BlendShapes.Length > 0 ? new GltfMeshExtras([.. mesh.BlendShapes.Select(static shape => shape.Name)]) : null;
        _meshes.Add(new GltfMesh(mesh.Name, painted, extras));
        _meshNumbers.Add(key, _meshes.Count - 1);
        return _meshes.Count - 1;
    }

    private GltfPrimitive[] AddPieces(Mesh mesh)
    {
        if (mesh.Positions.Length == 0 || mesh.SubMeshes.Length == 0)
            throw new ArgumentException($"The mesh '{mesh.Name}' is empty.");

        // All parts share these attributes and the targets, and differ only in their indices.
        // Optional lists that are empty get no entry.
        var attributes = new Dictionary<string, int> { ["POSITION"] = AddPositions(mesh.Positions) };
        Add("NORMAL", "VEC3", [.. mesh.Normals.Select(GlbReader.FlipHandedness)]);
        // Mirroring an axis reverses the cross product of normal and tangent, so W, the sign of
        // the bitangent, changes along with Z.
        Add("TANGENT", "VEC4", [.. mesh.Tangents.Select(static t => t with { Z = -t.Z, W = -t.W })]);
        // glTF counts V from the top of the image, so 0.25 becomes 0.75.
        Add("TEXCOORD_0", "VEC2", [.. mesh.Uv.Select(static uv => uv with { Y = 1 - uv.Y })]);
        Add("TEXCOORD_1", "VEC2", [.. mesh.Uv2.Select(static uv => uv with { Y = 1 - uv.Y })]);
        Add("COLOR_0", "VEC4", mesh.Colors);
        Add("WEIGHTS_0", "VEC4", mesh.BoneWeights);
        if (mesh.BoneNumbers.Length > 0)
            attributes["JOINTS_0"] = AddAccessor(mesh.BoneNumbers, "VEC4", GltfComponent.UnsignedShort);

        Dictionary<string, int>[]? targets = Some([.. mesh.BlendShapes.Select(AddShape)]);
        return [.. mesh.SubMeshes.Select(part => new GltfPrimitive { Attributes = attributes, Targets = targets, Indices = AddIndices(mesh, part) })];

        void Add<T>(string name, string type, T[] values) where T : unmanaged
        {
            if (values.Length > 0)
                attributes[name] = AddAccessor(values, type);
        }
    }

    private Dictionary<string, int> AddShape(BlendShape shape)
    {
        var target = new Dictionary<string, int> { ["POSITION"] = AddPositions(shape.Positions) };
        if (shape.Normals.Length > 0)
            target["NORMAL"] = AddAccessor<Vector3>([.. shape.Normals.Select(GlbReader.FlipHandedness)], "VEC3");
        return target;
    }

    /// <summary>
    /// Bounds are taken after the flip, because the format wants the limits of the stored values
    /// and mirroring swaps the least and greatest along an axis.
    /// </summary>
    private int AddPositions(Vector3[] positions)
    {
        Vector3[] turned = [.. positions.Select(GlbReader.FlipHandedness)];
        Bounds bounds = Bounds.Of(turned);
        int accessor = AddAccessor(turned, "VEC3");
        _accessors[accessor].Min = [bounds.Min.X, bounds.Min.Y, bounds.Min.Z];
        _accessors[accessor].Max = [bounds.Max.X, bounds.Max.Y, bounds.Max.Z];
        return accessor;
    }

    /// <summary>
    /// Indices count from the first corner of the mesh, not of the part, so the mesh's corner count
    /// decides their size: up to 65534 corners they take 16 bits.
    /// </summary>
    private int AddIndices(Mesh mesh, SubMesh part)
    {
        int[] indices = mesh.Indices.AsSpan(part.Start, part.Count).ToArray();
        // Mirroring turns triangles inside out; swapping two corners, 0,1,2 to 0,2,1, turns them
        // back. The span was copied, so the mesh keeps its order.
        for (int i = 0; i + 2 < indices.Length; i += 3)
            (indices[i + 1], indices[i + 2]) = (indices[i + 2], indices[i + 1]);

        // The largest 16-bit index means a primitive restart to the GPU.
        return mesh.Positions.Length < ushort.MaxValue
            ? AddAccessor<ushort>([.. indices.Select(static index => (ushort)index)], "SCALAR", GltfComponent.UnsignedShort)
            : AddAccessor(indices, "SCALAR", GltfComponent.UnsignedInt);
    }

    /// <summary>
    /// Each node with a boned mesh gets a skin of its own, since nodes that share a mesh may hang
    /// it on different bones.
    /// </summary>
    private int? SkinNumber(GlbNode node)
    {
        if (node.Mesh is not { Bones: { Length: > 0 } bones })
            return null;
        // Matrices and joints are paired by position, so both lists must have the same length.
        if (bones.Length != node.Bones.Length)
            throw new ArgumentException($"The mesh on '{node.Name}' has {bones.Length} bones, its node names {node.Bones.Length}.");

        // Matrix4x4 is laid out for row vectors, which gives the same bytes as glTF's column-major
        // matrices for column vectors, so nothing is transposed.
        int inverseBindMatrices = AddAccessor<Matrix4x4>([.. bones.Select(static bone => GlbReader.FlipHandedness(bone.InverseBindPose))], "MAT4");
        _skins.Add(new GltfSkin([.. node.Bones.Select(bone => _numbers[bone])], inverseBindMatrices, node.Name));
        return _skins.Count - 1;
    }

    private GltfAnimation AddClip(AnimationClip clip)
    {
        var channels = new List<GltfChannel>();
        var samplers = new List<GltfSampler>();
        foreach (NodeTrack track in clip.Nodes)
        {
            if (track.Position is { } position)
                Add(track.Path, "translation", position.Times, AddAccessor<Vector3>([.. position.Values.Select(GlbReader.FlipHandedness)], "VEC3"), position.IsStepped);
            if (track.Rotation is { } rotation)
                Add(track.Path, "rotation", rotation.Times, AddAccessor<Quaternion>([.. rotation.Values.Select(GlbReader.FlipHandedness)], "VEC4"), rotation.IsStepped);
            if (track.Scale is { } scale)
                Add(track.Path, "scale", scale.Times, AddAccessor(scale.Values, "VEC3"), scale.IsStepped);
        }

        // glTF has one weights channel per node, so tracks of the same path are merged.
        foreach (IGrouping<string, ShapeTrack> shapes in clip.Shapes.GroupBy(static track => track.Path))
            AddShapeTracks(shapes.Key, [.. shapes]);

        GltfClipEvent[]? events = Some([.. clip.Events.Select(static e => new GltfClipEvent(e.Time, e.Name))]);
        return new GltfAnimation(clip.Name, [.. channels], [.. samplers], new GltfClipExtras(clip.Length, clip.Loops, events));

        // The times must be in ascending order and not empty: the first and last become the limits
        // that the format demands for them.
        void Add(string path, string property, float[] times, int output, bool isStepped)
        {
            int input = AddAccessor(times, "SCALAR");
            _accessors[input].Min = [times[0]];
            _accessors[input].Max = [times[^1]];
            // The channel refers to the sampler added next, so it must be created while
            // samplers.Count is still that sampler's number.
            channels.Add(new GltfChannel(samplers.Count, new GltfTarget(_numbers[NodeAt(path)], property)));
            samplers.Add(new GltfSampler(input, output, isStepped ? "STEP" : null));
        }

        // One list holds the weights of all shapes of a mesh, so they share their times.
        void AddShapeTracks(string path, ShapeTrack[] tracks)
        {
            // Without a mesh the count is 0, so the check below refuses every track.
            int count = NodeAt(path).Mesh?.BlendShapes.Length ?? 0;
            float[] times = tracks[0].Weight.Times;
            float[] weights = new float[times.Length * count];
            foreach (ShapeTrack track in tracks)
            {
                if (track.Shape >= count || !track.Weight.Times.AsSpan().SequenceEqual(times))
                    throw new ArgumentException($"The clip '{clip.Name}' changes shape {track.Shape} of '{path}', which is missing or has times of its own.");
                // Weights are grouped by time: with 2 shapes, shape 1 at time 2 goes to 2 * 2 + 1
                // = 5. Shapes without a track stay 0.
                for (int i = 0; i < times.Length; i++)
                    weights[i * count + track.Shape] = track.Weight.Values[i];
            }

            Add(path, "weights", times, AddAccessor(weights, "SCALAR"), tracks[0].Weight.IsStepped);
        }

        GlbNode NodeAt(string path) =>
            _paths.TryGetValue(path, out GlbNode? node) ? node : throw new ArgumentException($"The clip '{clip.Name}' moves '{path}', which is not in the model.");
    }

    /// <summary>
    /// Appends the values as they lie in memory and returns the number of their accessor. The
    /// layout of T must fit type and component, as Vector3 fits VEC3 of floats.
    /// </summary>
    private int AddAccessor<T>(T[] values, string type, GltfComponent component = GltfComponent.Float) where T : unmanaged
    {
        ReadOnlySpan<byte> bytes = MemoryMarshal.AsBytes(values.AsSpan());
        // The offset is read before the bytes are written, and the length excludes padding: three
        // 16-bit indices make a view of 6 bytes, and the next starts 8 further on.
        _views.Add(new GltfBufferView(0, bytes.Length, _binary.Length));
        _binary.Write(bytes);
        while (_binary.Length % 4 != 0)
            _binary.WriteByte(0);

        _accessors.Add(new GltfAccessor { BufferView = _views.Count - 1, ComponentType = component, Count = values.Length, Type = type });
        return _accessors.Count - 1;
    }
}
