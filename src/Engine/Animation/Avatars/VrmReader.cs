using System.Runtime.InteropServices;
using System.Text.Json;

namespace Vantrel.Engine;

/// <summary>Reads avatar files: GLB models with a map of their bones, expressions and springs, in version 1.0 or the older 0.x.</summary>
public sealed partial class VrmReader
{
    /// <summary>Limit on joint-collider pairs, far above what any hair-do has. Each pair is tested in every frame in which springs move.</summary>
    private const int MaxSpringTests = 100_000;

    /// <summary>
    /// Limit on the nodes, JSON values and letters that are looked at. Honest avatars stay far below it, but a small file can ask for billions:
    /// many springs, each of which is searched for among many nodes.
    /// </summary>
    private const long MaxSearched = 10_000_000;

    /// <summary>Bones that every person needs.</summary>
    private static readonly HumanBone[] Needed =
    [
        HumanBone.Hips, HumanBone.Spine, HumanBone.Head,
        HumanBone.LeftUpperArm, HumanBone.LeftLowerArm, HumanBone.LeftHand, HumanBone.RightUpperArm, HumanBone.RightLowerArm, HumanBone.RightHand,
        HumanBone.LeftUpperLeg, HumanBone.LeftLowerLeg, HumanBone.LeftFoot, HumanBone.RightUpperLeg, HumanBone.RightLowerLeg, HumanBone.RightFoot
    ];

    private readonly GlbFile _file;
    private readonly Json _json;
    private readonly VrmModel _model;
    private readonly GlbNode?[] _nodes;
    private long _springTests, _searched;

    private VrmReader(GlbFile file, JsonElement json)
    {
        (_file, _json) = (file, Wrap(json));
        _model = new VrmModel { FacesBackwards = _json["extensions"]["VRMC_vrm"].Exists };

        // The LOD meshes lie on nodes outside of the file's scene, where other programs do not show them.
        int[] coarse = [.. _json["nodes"].Items.SelectMany(CoarseNodesOf).Distinct()];
        _model.Roots.AddRange(GlbReader.Read(file, coarse, out _nodes).Roots);
    }

    /// <summary>Throws <see cref="BadDataException"/> if the file cannot be used as an avatar.</summary>
    public static VrmModel Read(ReadOnlyMemory<byte> content)
    {
        var file = new GlbFile(content);
        try
        {
            using JsonDocument json = JsonDocument.Parse(file.Json);
            return new VrmReader(file, json.RootElement).Read();
        }
        catch (Exception e) when (e is JsonException or InvalidOperationException)
        {
            // Invalid Unicode in a JSON text is detected only when that text is read.
            throw new BadDataException($"its description cannot be read: {e.Message}", e);
        }
    }

    private static IEnumerable<int> CoarseNodesOf(Json node) => node["extensions"]["MSFT_lod"]["ids"].Items.Select(static id => id.Index);

    private VrmModel Read()
    {
        Json extensions = _json["extensions"];
        if (extensions["VRMC_vrm"] is { Exists: true } avatar)
            ReadAvatar(avatar, extensions["VRMC_springBone"]);
        else if (extensions["VRM"] is { Exists: true } old)
            ReadOldAvatar(old);
        else
            throw new BadDataException("it is a model, but no avatar");

        foreach (HumanBone bone in Needed)
        {
            if (_model.Bones[(int)bone] is null)
                throw new BadDataException($"the avatar has no bone for {bone}");
        }

        AddMissingChest();
        ReadMaterials();
        foreach ((int number, Json node) in _json["nodes"].Items.Index())
        {
            if (_nodes[number] is { Mesh: { } mesh } fine)
            {
                _model.CoarseMeshes[fine] = [.. CoarseNodesOf(node).Select(coarse => _nodes[coarse]?.Mesh).OfType<Mesh>()];

                // Compute the bounds of the bones here, so that the first frame does not have to.
                _ = mesh.BoneBounds;
            }
        }

        return _model;
    }

    private void ReadAvatar(Json avatar, Json springs)
    {
        foreach ((string name, Json bone) in avatar["humanoid"]["humanBones"].Members)
            AddBone(name, bone["node"]);

        foreach ((string name, Json face) in avatar["expressions"]["preset"].Members.Concat(avatar["expressions"]["custom"].Members))
        {
            IEnumerable<VrmShapeBind> binds = face["morphTargetBinds"].Items.Select(bind => new VrmShapeBind(Node(bind["node"]), bind["index"].Index, bind["weight"].Number(1)));
            _model.Expressions.Add(new VrmExpressionInfo(name, face["isBinary"].IsTrue, [.. binds]));
        }

        Json[] allGroups = [.. springs["colliderGroups"].Items], allColliders = [.. springs["colliders"].Items];
        foreach (Json spring in springs["springs"].Items)
        {
            Json[] joints = [.. spring["joints"].Items];
            IEnumerable<VrmCollider> colliders = spring["colliderGroups"].Items
                .SelectMany(group => allGroups.ElementAtOrDefault(group.Index)["colliders"].Items)
                .Select(collider => ReadCollider(allColliders.ElementAtOrDefault(collider.Index)));

            // The last joint only says where the chain ends.
            AddSpring(joints.Zip(joints.Skip(1), ReadJoint), colliders, spring["center"]);
        }
    }

    private VrmJoint ReadJoint(Json joint, Json next)
    {
        GlbNode node = Node(joint["node"]);
        Vector3 tail = PlaceBelow(node, Node(next["node"])) ?? throw new BadDataException($"a spring goes on from '{node.Name}' to a node that does not hang on it");
        Vector3 down = Vector3.Transform(GlbReader.FlipHandedness(joint["gravityDir"].Vector(-Vector3.UnitY)), Turn.Euler(0, 180, 0));
        return new VrmJoint(node, tail, joint["stiffness"].Number(1), Math.Clamp(joint["dragForce"].Number(0.5f), 0, 1),
            down * joint["gravityPower"].Number(0), joint["hitRadius"].Number(0));
    }

    private VrmCollider ReadCollider(Json collider)
    {
        Json shape = collider["shape"]["capsule"].Exists ? collider["shape"]["capsule"] : collider["shape"]["sphere"];
        Vector3 start = shape["offset"].Vector(default);
        return new VrmCollider(Node(collider["node"]), GlbReader.FlipHandedness(start), GlbReader.FlipHandedness(shape["tail"].Vector(start)), shape["radius"].Number(0));
    }

    private Vector3? PlaceBelow(GlbNode above, GlbNode wanted)
    {
        foreach (GlbNode child in above.Children)
        {
            CountSearched(1);
            if (child == wanted)
                return child.Position;
            if (PlaceBelow(child, wanted) is { } position)
                return child.Position + Vector3.Transform(position * child.Scale, child.Rotation);
        }

        return null;
    }

    private void CountSearched(int steps)
    {
        if ((_searched += steps) > MaxSearched)
            throw new BadDataException("its parts refer to each other too often");
    }

    private void AddBone(string name, Json node)
    {
        // Fingers are left out: they keep the pose in which they were made.
        if (Humanoid.TryParse(name, out HumanBone bone))
            _model.Bones[(int)bone] = Node(node);
    }

    /// <summary>
    /// Adds a chest where the file has none, since much of a person's movement begins there. The upper half of the spine becomes the chest.
    /// </summary>
    private void AddMissingChest()
    {
        GlbNode spine = _model.Bones[(int)HumanBone.Spine]!;
        if (_model.Bones[(int)HumanBone.Chest] is not null || PlaceBelow(spine, (_model.Bones[(int)HumanBone.Neck] ?? _model.Bones[(int)HumanBone.Head])!) is not { } top)
            return;

        var chest = new GlbNode(nameof(HumanBone.Chest)) { Position = top / 2 };
        foreach (GlbNode child in spine.Children)
            child.Position -= chest.Position;
        chest.Children.AddRange(spine.Children);
        spine.Children.Clear();
        spine.Children.Add(chest);
        _model.Bones[(int)HumanBone.Chest] = chest;
    }

    private void AddSpring(IEnumerable<VrmJoint> joints, IEnumerable<VrmCollider> colliders, Json center)
    {
        var spring = new VrmSpring([.. joints.Take(MaxSpringTests)], [.. colliders.Take(MaxSpringTests)], center.Index < 0 ? null : Node(center));
        _springTests += (spring.Joints.Length + 1L) * (spring.Colliders.Length + 1);
        if (_springTests > MaxSpringTests)
            throw new BadDataException("the avatar has more springs than can be moved");
        _model.Springs.Add(spring);
    }

    private void ReadMaterials()
    {
        var textures = new Dictionary<int, int>();
        foreach (Json material in _json["materials"].Items)
        {
            Json surface = material["pbrMetallicRoughness"], color = surface["baseColorFactor"];
            int texture = surface["baseColorTexture"]["index"].Index;
            if (texture >= 0 && textures.TryAdd(texture, _model.Textures.Count))
                _model.Textures.Add(ReadTexture(_json["textures"][texture]));

            bool isDrawn = material["extensions"].Members.Any(static known => known.Name is "KHR_materials_unlit" or "VRMC_materials_mtoon");
            _model.Materials.Add(new VrmMaterial(
                material["name"].Text,
                new Color(Shown(color[0]), Shown(color[1]), Shown(color[2]), color[3].Number(1)),
                textures.GetValueOrDefault(texture, -1),
                surface["roughnessFactor"].Number(1),
                surface["metallicFactor"].Number(0),
                material["alphaMode"].Text is "MASK" or "BLEND" ? material["alphaCutoff"].Number(0.5f) : 0,
                material["doubleSided"].IsTrue,
                isDrawn));
        }

        // Colours are linear in the file, but sRGB in materials.
        static float Shown(Json channel) => MathF.Pow(Math.Clamp(channel.Number(1), 0, 1), 1 / 2.2f);
    }

    private VrmTextureInfo ReadTexture(Json texture)
    {
        const int Nearest = 9728, Clamp = 33071, Mirror = 33648;
        Json image = _json["images"][texture["source"].Index], sampler = _json["samplers"][texture["sampler"].Index];
        TextureWrap wrap = sampler["wrapS"].Index switch { Clamp => TextureWrap.Clamp, Mirror => TextureWrap.Mirror, _ => TextureWrap.Repeat };
        TextureFilter filter = sampler["magFilter"].Index == Nearest ? TextureFilter.Nearest : TextureFilter.Linear;
        return new VrmTextureInfo(_file.View(image["bufferView"].Index), image["mimeType"].Text, IsLinear: false, filter, wrap);
    }

    private Json Wrap(JsonElement item) => new(item, this);

    private (string Name, Json Value) Wrap(JsonProperty member) => (member.Name, Wrap(member.Value));

    private GlbNode Node(Json number) => GlbFile.Item(_nodes, number.Index, "node");

    /// <summary>A JSON value of an untrusted file. A value of another kind than expected is treated as missing.</summary>
    private readonly struct Json(JsonElement element, VrmReader reader)
    {
        public bool Exists => element.ValueKind != JsonValueKind.Undefined;
        public bool IsTrue => element.ValueKind == JsonValueKind.True;

        public string Text
        {
            get
            {
                if (element.ValueKind != JsonValueKind.String)
                    return "";

                // Each call makes a copy, and thousands of textures can share an image.
                reader.CountSearched(JsonMarshal.GetRawUtf8Value(element).Length);
                return element.GetString()!;
            }
        }

        /// <summary>An integer, such as an index into another list; -1 for none.</summary>
        public int Index => element.ValueKind == JsonValueKind.Number && element.TryGetInt32(out int index) ? index : -1;

        public IEnumerable<Json> Items => element.ValueKind == JsonValueKind.Array ? element.EnumerateArray().Select(reader.Wrap) : [];

        public IEnumerable<(string Name, Json Value)> Members => element.ValueKind == JsonValueKind.Object ? element.EnumerateObject().Select(reader.Wrap) : [];

        public Json this[string name]
        {
            get
            {
                if (element.ValueKind != JsonValueKind.Object)
                    return default;

                // JsonElement compares one name after the other, and walks along a list.
                reader.CountSearched(element.GetPropertyCount());
                return element.TryGetProperty(name, out JsonElement value) ? reader.Wrap(value) : default;
            }
        }

        public Json this[int index]
        {
            get
            {
                if (element.ValueKind != JsonValueKind.Array || (uint)index >= element.GetArrayLength())
                    return default;

                reader.CountSearched(index);
                return reader.Wrap(element[index]);
            }
        }

        public float Number(float fallback) => element.ValueKind == JsonValueKind.Number && element.TryGetSingle(out float value) && float.IsFinite(value) ? value : fallback;

        public Vector3 Vector(Vector3 fallback) => element.ValueKind == JsonValueKind.Object
            ? new Vector3(this["x"].Number(fallback.X), this["y"].Number(fallback.Y), this["z"].Number(fallback.Z))
            : new Vector3(this[0].Number(fallback.X), this[1].Number(fallback.Y), this[2].Number(fallback.Z));
    }
}
