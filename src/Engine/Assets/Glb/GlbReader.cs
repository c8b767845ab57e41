/*
 * Builds a GlbModel from a GlbFile in passes that depend on each other. Read first adds the nodes
 * of the scene and the outside ones, which fills _nodes and _paths by node number. Then it gives
 * the nodes their meshes, whose skins look up bones in _nodes, and last it reads the clips, whose
 * tracks take their paths from _paths. GlbMeshReader reads the meshes, and _meshes keeps them so
 * that nodes can share them. The FlipHandedness methods mirror Z for places, bones and keys alike,
 * so that these still fit together.
 */
using System.Runtime.CompilerServices;

namespace Vantrel.Engine;

/// <summary>
/// Reads GLB models: the game's own, avatars and those in packages. The format is right-handed and counts V from the top; both are converted
/// here, once.
/// </summary>
public sealed class GlbReader
{
    /// <summary>Limit on nested nodes, far above any skeleton; a deeper tree could exhaust the stack.</summary>
    private const int MaxDepth = 500;

    /// <summary>Extensions that hide the geometry from programs without support for them.</summary>
    private static readonly string[] Packings = ["KHR_draco_mesh_compression", "EXT_meshopt_compression"];

    private readonly GlbFile _file;
    private readonly Gltf _gltf;
    /// <summary>
    /// Null until AddNodes reaches the node, which also shows when a node is reached twice.
    /// </summary>
    private readonly GlbNode?[] _nodes;
    private readonly string[] _paths;
    /// <summary>
    /// The skin is part of the key because a Mesh holds its bones: the same shape with another skin
    /// needs a mesh of its own.
    /// </summary>
    private readonly Dictionary<(int Mesh, int? Skin), Mesh> _meshes = [];
    private readonly Dictionary<string, int> _meshNames = [];

    private GlbReader(GlbFile file)
    {
        _file = file;
        _gltf = file.Description;
        _nodes = new GlbNode?[_gltf.Nodes?.Length ?? 0];
        _paths = new string[_nodes.Length];
    }

    public static GlbModel Read(ReadOnlyMemory<byte> content) => Read(new GlbFile(content));

    public static GlbModel Read(GlbFile file) => new GlbReader(file).Read([]);

    /// <summary>Reads a model in a format that builds on GLB and refers to nodes by their numbers.</summary>
    /// <param name="file">The model.</param>
    /// <param name="outside">Nodes that belong to no scene and are read all the same.</param>
    /// <param name="nodes">The nodes by their numbers; null for those that were not read.</param>
    internal static GlbModel Read(GlbFile file, int[] outside, out GlbNode?[] nodes)
    {
        var reader = new GlbReader(file);
        nodes = reader._nodes;
        return reader.Read(outside);
    }

    private GlbModel Read(int[] outside)
    {
        if (_gltf.ExtensionsRequired?.FirstOrDefault(Packings.Contains) is { } packing)
            throw new BadDataException($"its shapes are packed with {packing}. Export it without compression");

        // A null material keeps its place as an empty name, since primitives refer to materials by
        // number.
        var model = new GlbModel { Materials = [.. (_gltf.Materials ?? []).Select(static material => material?.Name ?? "")] };
        int[] roots = _gltf.Scenes is { Length: > 0 } scenes ? GlbFile.Item(scenes, _gltf.Scene ?? 0, "scene").Nodes ?? [] : [];
        AddNodes(roots, model.Roots, "", 0);
        // The list is thrown away, so these nodes do not show up in Roots. They stay reachable
        // through _nodes.
        AddNodes(outside, [], "", 0);

        // Skins point to nodes anywhere in the tree, so all of it has to be there first.
        for (int i = 0; i < _nodes.Length; i++)
        {
            if (_nodes[i] is { } node && _gltf.Nodes![i].Mesh is { } mesh)
                GiveMesh(node, mesh, _gltf.Nodes[i].Skin);
        }

        foreach (GltfAnimation? animation in _gltf.Animations ?? [])
        {
            if (animation is not null)
                model.Clips.Add(ReadClip(animation, model.Clips.Count));
        }

        return model;
    }

    private void AddNodes(int[] numbers, List<GlbNode> into, string path, int depth)
    {
        // Also runs for the empty list below a leaf: 500 levels of nodes pass, a 501st does not.
        if (depth > MaxDepth)
            throw new BadDataException($"its nodes are nested more than {MaxDepth} deep");

        var names = new Dictionary<string, int>();
        foreach (int number in numbers)
        {
            GltfNode source = GlbFile.Item(_gltf.Nodes, number, "node");
            // Because a node is entered before its children are read, this stops cycles as well as
            // second parents.
            if (_nodes[number] is not null)
                throw new BadDataException($"node {number} hangs below two others");

            var node = new GlbNode(Unique(source.Name, "Node", names));
            _nodes[number] = node;
            _paths[number] = path + node.Name;
            Place(node, source);
            into.Add(node);
            AddNodes(source.Children ?? [], node.Children, _paths[number] + "/", depth + 1);
        }
    }

    /// <summary>
    /// A matrix takes the place of the three separate values. Whichever of those is missing leaves
    /// the default of GlbNode: no shift, no turn, scale 1.
    /// </summary>
    private static void Place(GlbNode node, GltfNode source)
    {
        if (source.Matrix is not null)
        {
            float[] m = Numbers(source.Matrix, 16);
            // The file stores columns for column vectors and Matrix4x4 works with row vectors, so
            // the numbers go in as they come: m[12] to m[14] are the position, M41 to M43.
            var matrix = new Matrix4x4(m[0], m[1], m[2], m[3], m[4], m[5], m[6], m[7], m[8], m[9], m[10], m[11], m[12], m[13], m[14], m[15]);
            if (Matrix4x4.Decompose(FlipHandedness(matrix), out Vector3 scale, out Quaternion rotation, out Vector3 position))
                (node.Position, node.Rotation, node.Scale) = (position, rotation, scale);
            else
                throw new BadDataException($"the matrix of node '{node.Name}' is skewed or flat");
            return;
        }

        if (source.Translation is not null && Numbers(source.Translation, 3) is var t)
            node.Position = FlipHandedness(new Vector3(t[0], t[1], t[2]));
        if (source.Rotation is not null && Numbers(source.Rotation, 4) is var r)
            node.Rotation = FlipHandedness(Quaternion.Normalize(new Quaternion(r[0], r[1], r[2], r[3])));
        // Not flipped: mirroring Z before and after a scale along the axes cancels out.
        if (source.Scale is not null && Numbers(source.Scale, 3) is var s)
            node.Scale = new Vector3(s[0], s[1], s[2]);
    }

    private static float[] Numbers(float[] values, int count) =>
        values.Length == count && values.All(float.IsFinite) ? values : throw new BadDataException($"a node needs {count} numbers for its place");

    private void GiveMesh(GlbNode node, int number, int? skinNumber)
    {
        GltfMesh source = GlbFile.Item(_gltf.Meshes, number, "mesh");
        GltfSkin? skin = skinNumber is { } s ? GlbFile.Item(_gltf.Skins, s, "skin") : null;

        // Many nodes can name the same mesh and skin. Each node gets copies of their lists, and each mesh one of the joints.
        int[] joints = skin?.Joints ?? [];
        _file.ReserveMemory((long)joints.Length * (IntPtr.Size + Unsafe.SizeOf<Bone>()) + (source.Primitives?.Length ?? 0) * sizeof(int));
        // The Bones method reads this list, so it has to be filled before the mesh is made.
        node.Bones = [.. joints.Select(joint => GlbFile.Item(_nodes, joint, "bone"))];

        if (!_meshes.TryGetValue((number, skinNumber), out Mesh? mesh))
        {
            mesh = new GlbMeshReader(_file, source).Read(Bones(node, skin));
            mesh.Name = Unique(source.Name, "Mesh", _meshNames);
            _meshes.Add((number, skinNumber), mesh);
        }

        node.Mesh = mesh;
        // Same filter and order as for the submeshes in GlbMeshReader, so entry i is the material
        // of submesh i.
        node.Materials = [.. GlbMeshReader.Drawn(source).Select(static primitive => primitive.Material ?? -1)];
    }

    private Bone[] Bones(GlbNode node, GltfSkin? skin)
    {
        if (skin is null)
            return [];

        Matrix4x4[] inverseBindMatrices = skin.InverseBindMatrices is { } accessor ? _file.Values<Matrix4x4>(accessor) : [];
        // No matrices at all mean identity for each bone. Surplus ones are ignored, too few are an
        // error.
        if (inverseBindMatrices.Length != 0 && inverseBindMatrices.Length < node.Bones.Length)
            throw new BadDataException($"the mesh of '{node.Name}' has {node.Bones.Length} bones but {inverseBindMatrices.Length} resting poses");
        return [.. node.Bones.Select((bone, i) => new Bone(bone.Name, inverseBindMatrices.Length == 0 ? Matrix4x4.Identity : FlipHandedness(inverseBindMatrices[i])))];
    }

    /// <summary>
    /// Gathers the channels by node number in moves, so that position, rotation and scale of a node
    /// end up in one track. Weights go to a list of their own, with a track for each shape.
    /// </summary>
    private AnimationClip ReadClip(GltfAnimation source, int number)
    {
        var moves = new Dictionary<int, Moves>();
        var shapes = new List<ShapeTrack>();
        float length = 0;
        foreach (GltfChannel? channel in source.Channels ?? [])
        {
            // Skip channels without a node: they belong to extensions.
            if (channel?.Target is not { Node: { } target })
                continue;

            GlbFile.Item(_nodes, target, "moved node");
            GltfSampler sampler = GlbFile.Item(source.Samplers, channel.Sampler, "sampler");
            float[] times = _file.Values<float>(sampler.Input);
            // In rising times the first is the smallest and the last the largest, which is why
            // times[0] is enough here and times[^1] below. Equal neighbours pass.
            if (times.Length == 0 || times[0] < 0 || !IsRising(times))
                throw new BadDataException($"the clip '{source.Name}' has times that do not rise");
            length = MathF.Max(length, times[^1]);

            if (!moves.TryGetValue(target, out Moves? node))
                moves.Add(target, node = new Moves());
            switch (channel.Target.Path)
            {
                case "translation":
                    node.Position = Keys<Vector3>(sampler, times, FlipHandedness);
                    break;
                case "rotation":
                    node.Rotation = Keys<Quaternion>(sampler, times, FlipHandedness);
                    break;
                case "scale":
                    node.Scale = Keys<Vector3>(sampler, times, static scale => scale);
                    break;
                case "weights":
                    AddShapes(shapes, _paths[target], sampler, times);
                    break;
            }
        }

        GltfClipEvent[] events = source.Extras?.Events ?? [];
        // The stated length can prolong a clip but not cut it: with the last key at 1.2, a length
        // of 1.5 counts and one of 1 does not.
        return new AnimationClip(source.Name ?? $"Clip{number}", MathF.Max(length, source.Extras?.Length ?? 0))
        {
            Nodes = [.. moves.Where(static m => m.Value.Any).Select(m => m.Value.ToTrack(_paths[m.Key]))],
            Shapes = [.. shapes],
            Loops = source.Extras?.Loops ?? false,
            Events = [.. events.Where(static e => e?.Name is not null).Select(static e => new ClipEvent(e.Time, e.Name!)).OrderBy(static e => e.Time)]
        };
    }

    /// <summary>
    /// Drops the tangents, then lets turn take each value to our space. Only STEP is told apart, so
    /// CUBICSPLINE ends up as the same kind of keyframes as LINEAR.
    /// </summary>
    private Keyframes<T> Keys<T>(GltfSampler sampler, float[] times, Func<T, T> turn) where T : unmanaged
    {
        T[] values = WithoutTangents(sampler, _file.Values<T>(sampler.Output), times.Length, 1);
        for (int i = 0; i < values.Length; i++)
            values[i] = turn(values[i]);
        return new Keyframes<T>(times, values, sampler.Interpolation == "STEP");
    }

    /// <summary>The weights of all shapes of a mesh stand together, key by key.</summary>
    private void AddShapes(List<ShapeTrack> tracks, string path, GltfSampler sampler, float[] times)
    {
        float[] all = _file.Values<float>(sampler.Output);
        // 24 values for 4 times are 6 shapes, or 2 if each value has two tangents. The division
        // loses remainders, but WithoutTangents then refuses the length: 25 values also give 6
        // shapes, which need 24. ReadClip has refused empty times, so the divisor is not zero.
        int shapes = all.Length / times.Length / (sampler.Interpolation == "CUBICSPLINE" ? 3 : 1);
        all = WithoutTangents(sampler, all, times.Length, shapes);
        for (int shape = 0; shape < shapes; shape++)
        {
            float[] weights = new float[times.Length];
            // With 2 shapes, the weight of shape 1 at key 3 is at 3 * 2 + 1 = 7.
            for (int i = 0; i < weights.Length; i++)
                weights[i] = all[i * shapes + shape];
            tracks.Add(new ShapeTrack(path, shape, new Keyframes<float>(times, weights, sampler.Interpolation == "STEP")));
        }
    }

    /// <summary>
    /// Cubic spline keys have a tangent before and one after each value. Our keyframes have none, so the tangents are dropped.
    /// </summary>
    private static T[] WithoutTangents<T>(GltfSampler sampler, T[] values, int keys, int perKey)
    {
        bool isCurved = sampler.Interpolation == "CUBICSPLINE";
        if (values.Length != keys * perKey * (isCurved ? 3 : 1))
            throw new BadDataException($"{keys} times do not fit {values.Length} values");
        if (!isCurved)
            return values;

        T[] plain = new T[keys * perKey];
        // Each key has three blocks of perKey values, with the real ones in the middle. For perKey
        // 2, key 2 is copied from (2 * 3 + 1) * 2 = 14 to 4.
        for (int i = 0; i < keys; i++)
            Array.Copy(values, (i * 3 + 1) * perKey, plain, i * perKey, perKey);
        return plain;
    }

    private static bool IsRising(float[] times)
    {
        for (int i = 1; i < times.Length; i++)
        {
            if (times[i] < times[i - 1])
                return false;
        }

        return true;
    }

    /// <summary>Makes a name unique, since clips and scene files find things by name.</summary>
    /// <param name="taken">All names so far, with the next number for each.</param>
    private static string Unique(string? name, string fallback, Dictionary<string, int> taken)
    {
        string wanted = string.IsNullOrEmpty(name) ? fallback : name, unique = wanted;
        // Generated names are entered, too. After "Arm_1" and "Arm", a second "Arm" tries "Arm_1",
        // finds it taken and ends as "Arm_2". The lookup of wanted cannot fail, since the loop is
        // entered only if that name is there.
        while (!taken.TryAdd(unique, 1))
            unique = $"{wanted}_{taken[wanted]++}";
        return unique;
    }

    internal static Vector3 FlipHandedness(Vector3 v) => v with { Z = -v.Z };

    /// <summary>
    /// Turns about Z look the same in the mirror, while those about X and Y run the other way.
    /// </summary>
    internal static Quaternion FlipHandedness(Quaternion q) => new(-q.X, -q.Y, q.Z, q.W);

    /// <summary>
    /// Negates the third row and column. M33 is in both, so it would change twice and stays. The
    /// parameter is a copy, so the caller's matrix is not touched.
    /// </summary>
    internal static Matrix4x4 FlipHandedness(Matrix4x4 m)
    {
        (m.M13, m.M23, m.M43) = (-m.M13, -m.M23, -m.M43);
        (m.M31, m.M32, m.M34) = (-m.M31, -m.M32, -m.M34);
        return m;
    }

    /// <summary>Keyframes of one node, gathered from its channels.</summary>
    private sealed class Moves
    {
        public Keyframes<Vector3>? Position { get; set; }
        public Keyframes<Quaternion>? Rotation { get; set; }
        public Keyframes<Vector3>? Scale { get; set; }
        /// <summary>
        /// False if a node had only a weights channel, for example, which makes ReadClip leave out
        /// its track.
        /// </summary>
        public bool Any => (Position, Rotation, Scale) is not (null, null, null);

        public NodeTrack ToTrack(string path) => new(path) { Position = Position, Rotation = Rotation, Scale = Scale };
    }
}
