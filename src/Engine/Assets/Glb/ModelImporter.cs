using System.Buffers;
using System.Text;
using System.Text.Json;
using Schema = SharpGLTF.Schema2;

namespace Vantrel.Engine;

/// <summary>
/// Reads the static models that players bring, in all the forms that glTF allows. The game's own files are read by the simpler
/// <see cref="GlbReader"/>. For any thread.
/// </summary>
public sealed class ModelImporter
{
    private const int MaxDepth = 256;

    /// <summary>Limit on corners: a few bytes can claim any number of them, and primitives that share corners get copies of their own.</summary>
    private const int MaxCorners = 1 << 22;

    /// <summary>
    /// Limit on the library's checks. An honest file takes a few steps for each byte; a malicious one could keep the library busy for
    /// hours.
    /// </summary>
    private const int MaxStepsPerByte = 1000;

    /// <summary>Limit on all images of a model together: an encoded one may be a thousand times as large as its file.</summary>
    public const long MaxPixels = 8192 * 8192;

    /// <summary>Limit on the memory of a file, or of all files of a design together, counted in pixels.</summary>
    public const long MaxMemory = 4 * MaxPixels;

    /// <summary>Pixels that take as much memory as a corner or a JSON object. All count together, since there may be many small models.</summary>
    private const int PixelsPerCorner = 16, PixelsPerThing = 1000;

    private const string TooManyCorners = "corners are too many", Compression = "_compression", TooLargePictures = "pictures are too large";

    private readonly Dictionary<Schema.Mesh, (Mesh? Mesh, int[] Materials)> _meshes = [];
    private readonly Dictionary<(Schema.Image Image, bool IsColor), Texture> _textures = [];
    private readonly long _maxPixels;
    private long _pixels, _pictures;

    private ModelImporter(long maxPixels) => _maxPixels = maxPixels;

    /// <summary>Whether a model was refused only because it has too many triangles.</summary>
    public static bool IsTooDetailed(BadDataException refusal) => refusal.Message.Contains(TooManyCorners, StringComparison.Ordinal);

    /// <summary>Whether a model was refused only because its images have too many pixels.</summary>
    public static bool HasTooLargePictures(BadDataException refusal) => refusal.Message.Contains(TooLargePictures, StringComparison.Ordinal);

    /// <summary>
    /// Whether a model was refused only because its compression, such as Draco, needs a decoder of its own. The message names the extension.
    /// </summary>
    public static bool IsCompressed(BadDataException refusal) => refusal.Message.Contains(Compression, StringComparison.Ordinal);

    /// <param name="glb">The file.</param>
    /// <param name="maxPixels">Memory that the other files of the design have left, counted as <see cref="ImportedModel.Pixels"/>.</param>
    public static ImportedModel Read(byte[] glb, long maxPixels = MaxMemory)
    {
        try
        {
            // Objects that a file only lists take a thousand times its own size, so they are charged before the library reads them.
            var reader = new ModelImporter(maxPixels);
            reader.ChargePixels(GlbFile.CountJsonObjects(glb) * PixelsPerThing);

            // Fill in the length of the file, which some programs leave out. Without it, the library allocates as much for each chunk as
            // the chunk claims.
            const int head = 12;
            if (glb.Length >= head && BitConverter.ToUInt32(glb, 8) < head)
                BitConverter.TryWriteBytes((glb = [.. glb]).AsSpan(8), glb.Length);

            return reader.Read(Parse(glb));
        }
        catch (Exception e) when (e is not BadDataException)
        {
            // The library reports a damaged file by a dozen kinds of exceptions.
            throw new BadDataException(e.Message, e);
        }
    }

    /// <summary>
    /// The library checks all that a file lists, and refuses it for any fault. Data that a static model does not need is therefore removed,
    /// and after a refusal also data that can be computed.
    /// </summary>
    private static Schema.ModelRoot Parse(byte[] glb)
    {
        for (int attempt = 0; ; attempt++)
        {
            // Read from memory, so the library cannot open files that this one names.
            var settings = new Schema.ReadSettings
            {
                Validation = SharpGLTF.Validation.ValidationMode.Skip,
                JsonPreprocessor = json => Strip(json, hasTangents: attempt < 1, hasNormals: attempt < 2)
            };
            try
            {
                CheckSize(Schema.ModelRoot.ParseGLB(glb, settings), glb.Length);

                // Many programs write normals whose length is not 1, which the library mends.
                settings.Validation = SharpGLTF.Validation.ValidationMode.TryFix;
                return Schema.ModelRoot.ParseGLB(glb, settings);
            }
            catch (Exception e) when (attempt < 2 && e is not BadDataException)
            {
            }
        }
    }

    /// <summary>
    /// Guards the library, which checks corners and nodes however many a few bytes claim, and follows nested nodes until the stack is full,
    /// which would end the game.
    /// </summary>
    private static void CheckSize(Schema.ModelRoot file, long bytes)
    {
        long corners = CountCorners(file);
        if (corners > MaxCorners)
            throw new BadDataException($"{corners} {TooManyCorners}; there can be {MaxCorners}");

        // The library checks each value of each piece, and searches all nodes for each piece and root.
        Schema.MeshPrimitive[] pieces = [.. file.LogicalMeshes.SelectMany(static mesh => mesh.Primitives)];
        long values = pieces.Sum(static piece => piece.VertexAccessors.Values.Sum(static accessor => (long)accessor.Count));
        long roots = file.LogicalScenes.Sum(static scene => (long)scene.VisualChildren.Count());
        if (values + (pieces.Length + roots) * Math.Max(roots, file.LogicalNodes.Count) > MaxStepsPerByte * bytes)
            throw new BadDataException("it describes far more than its size allows");

        // One parent for each node is enough here: the library refuses nodes with several before it follows them.
        var parents = new Schema.Node?[file.LogicalNodes.Count];
        foreach (Schema.Node parent in file.LogicalNodes)
        {
            foreach (Schema.Node child in parent.VisualChildren)
                parents[child.LogicalIndex] = parent;
        }

        foreach (Schema.Node node in file.LogicalNodes)
        {
            int depth = 0;
            for (Schema.Node? above = node; above is not null; above = parents[above.LogicalIndex])
            {
                if (depth++ > MaxDepth)
                    throw new BadDataException($"its nodes hang more than {MaxDepth} deep");
            }
        }
    }

    /// <summary>Removes empty lists and everything that animates the model. Works token by token, since the lists of strangers may be long.</summary>
    private static string Strip(string json, bool hasTangents, bool hasNormals)
    {
        byte[] text = Encoding.UTF8.GetBytes(json);
        var reader = new Utf8JsonReader(text);
        var kept = new ArrayBufferWriter<byte>(text.Length);
        using var writer = new Utf8JsonWriter(kept);
        do
        {
            reader.Read();
            switch (reader.TokenType)
            {
                case JsonTokenType.PropertyName:
                    string name = reader.GetString()!;
                    Utf8JsonReader ahead = reader;
                    bool isEmpty = ahead.Read() && ahead.TokenType == JsonTokenType.StartArray && ahead.Read() && ahead.TokenType == JsonTokenType.EndArray;
                    bool moves = name is "animations" or "skins" or "skin" or "targets" or "weights"
                        || name.StartsWith("JOINTS_", StringComparison.Ordinal) || name.StartsWith("WEIGHTS_", StringComparison.Ordinal);
                    if (isEmpty || moves || !hasTangents && name == "TANGENT" || !hasNormals && name == "NORMAL")
                        reader.Skip();
                    else
                        writer.WritePropertyName(name);
                    break;
                case JsonTokenType.StartObject:
                    writer.WriteStartObject();
                    break;
                case JsonTokenType.EndObject:
                    writer.WriteEndObject();
                    break;
                case JsonTokenType.StartArray:
                    writer.WriteStartArray();
                    break;
                case JsonTokenType.EndArray:
                    writer.WriteEndArray();
                    break;
                default:
                    writer.WriteRawValue(text.AsSpan((int)reader.TokenStartIndex, (int)(reader.BytesConsumed - reader.TokenStartIndex)), skipInputValidation: true);
                    break;
            }
        }
        while (writer.CurrentDepth > 0);

        writer.Flush();
        return Encoding.UTF8.GetString(kept.WrittenSpan);
    }

    private ImportedModel Read(Schema.ModelRoot file)
    {
        ChargePixels(CountCorners(file) * PixelsPerCorner);

        List<GlbNode> roots = ReadNodes((file.DefaultScene ?? file.LogicalScenes.FirstOrDefault())?.VisualChildren ?? []);
        ImportedMaterial[] materials = [.. file.LogicalMaterials.Select(ReadMaterial)];
        return new ImportedModel(roots, materials, [.. _meshes.Values.Select(static made => made.Mesh).OfType<Mesh>()], [.. _textures.Values], _pixels);
    }

    private static long CountCorners(Schema.ModelRoot file) => file.LogicalMeshes.SelectMany(static mesh => mesh.Primitives).Sum(CountCorners);

    /// <summary>Counts the corners of a primitive, and the indices that join them to triangles.</summary>
    private static long CountCorners(Schema.MeshPrimitive piece)
    {
        long corners = piece.GetVertexAccessor("POSITION")?.Count ?? 0;
        return piece.IndexAccessor is { Count: var joined } ? Math.Min(corners, joined) + joined : corners;
    }

    private List<GlbNode> ReadNodes(IEnumerable<Schema.Node> siblings)
    {
        var nodes = new List<GlbNode>();
        var names = new Dictionary<string, int>();
        foreach (Schema.Node source in siblings)
        {
            string wanted = string.IsNullOrEmpty(source.Name) ? $"Node-{source.LogicalIndex}" : source.Name, name = wanted;
            while (!names.TryAdd(name, 0))
                name = $"{wanted}_{++names[wanted]}";

            SharpGLTF.Transforms.AffineTransform place = TransformOf(source);
            var node = new GlbNode(name)
            {
                Position = FlipHandedness(place.Translation),
                Rotation = place.Rotation with { X = -place.Rotation.X, Y = -place.Rotation.Y },
                Scale = place.Scale
            };
            if (source.Mesh is { } mesh)
                (node.Mesh, node.Materials) = _meshes.TryGetValue(mesh, out var known) ? known : _meshes[mesh] = ReadMesh(mesh);
            node.Children.AddRange(ReadNodes(source.VisualChildren));
            nodes.Add(node);
        }

        return nodes;
    }

    /// <summary>CAD programs may also shear a node. No node of the game can do that, so the shear is dropped.</summary>
    private static SharpGLTF.Transforms.AffineTransform TransformOf(Schema.Node source)
    {
        if (source.LocalTransform.TryDecompose(out SharpGLTF.Transforms.AffineTransform transform))
            return transform;

        Matrix4x4 matrix = source.LocalMatrix;
        (Vector3 x, Vector3 y, Vector3 z) = (matrix.X.AsVector3(), matrix.Y.AsVector3(), matrix.Z.AsVector3());
        Vector3 a = Vector3.Normalize(x), b = Vector3.Normalize(y - a * Vector3.Dot(a, y)), c = Vector3.Cross(a, b);
        Quaternion turn = Quaternion.CreateFromRotationMatrix(new Matrix4x4 { X = a.AsVector4(), Y = b.AsVector4(), Z = c.AsVector4(), W = Vector4.UnitW });
        return new(new Vector3(x.Length(), Vector3.Dot(b, y), Vector3.Dot(c, z)), turn, matrix.Translation);
    }

    private static (Mesh?, int[]) ReadMesh(Schema.Mesh source)
    {
        List<Vector3> positions = [], normals = [];
        List<Vector4> tangents = [];
        List<Vector2> uv = [];
        List<int> indices = [], materials = [];
        var parts = new List<SubMesh>();
        foreach (Schema.MeshPrimitive piece in source.Primitives)
        {
            // Points and lines have no triangles. The file's fronts run counter-clockwise, ours clockwise.
            int[] own = [.. piece.GetTriangleIndices().SelectMany(static triangle => (int[])[triangle.A, triangle.C, triangle.B])];
            if (own.Length == 0 || piece.GetVertexAccessor("POSITION") is not { } corners)
                continue;

            // The library checks the indices before it mends normals, which may lie in the same bytes.
            if (own.Any(corner => (uint)corner >= corners.Count))
                throw new BadDataException("its triangles name corners that it does not have");

            // Primitives that share their corners take only those that they use.
            int[]? used = own.Length < corners.Count ? [.. own.Distinct().Order()] : null;
            if (used is not null)
                own = [.. own.Select(corner => Array.BinarySearch(used, corner))];

            Vector3[] ownPositions = [.. Shown(corners.AsVector3Array())!.Select(FlipHandedness)];
            if (Array.Exists(ownPositions, static place => !float.IsFinite(place.X + place.Y + place.Z)))
                throw new BadDataException("its corners have no place");
            int first = positions.Count;
            parts.Add(new SubMesh(indices.Count, own.Length));
            materials.Add(piece.Material?.LogicalIndex ?? -1);
            indices.AddRange(own.Select(corner => corner + first));
            positions.AddRange(ownPositions);
            Vector3[] facing = [.. Shown(piece.GetVertexAccessor("NORMAL")?.AsVector3Array())?.Select(FlipHandedness) ?? MeshNormals.Smooth(ownPositions, own)];
            Schema.MaterialChannel? color = ColorOf(piece.Material);
            Matrix3x2 mapping = color?.TextureTransform?.Matrix ?? Matrix3x2.Identity;
            int set = color?.TextureTransform?.TextureCoordinateOverride ?? color?.TextureCoordinate ?? 0;
            Schema.Accessor? map = piece.GetVertexAccessor($"TEXCOORD_{set}") ?? piece.GetVertexAccessor("TEXCOORD_0");
            Vector2[] mapped = [.. Shown(map?.AsVector2Array())?.Select(at => Vector2.Transform(at, mapping)).Select(static at => at with { Y = 1 - at.Y })
                ?? new Vector2[ownPositions.Length]];
            normals.AddRange(facing);
            uv.AddRange(mapped);
            tangents.AddRange(Shown(piece.GetVertexAccessor("TANGENT")?.AsVector4Array())?.Select(static tangent => tangent with { Z = -tangent.Z, W = -tangent.W })
                ?? MeshNormals.Tangents(ownPositions, facing, mapped, own));

            IEnumerable<T>? Shown<T>(IReadOnlyList<T>? all) => used is null ? all : all is null ? null : used.Select(corner => all[corner]);
        }

        return parts.Count == 0
            ? (null, [])
            : (new Mesh([.. positions], [.. indices]) { Name = source.Name ?? "", Normals = [.. normals], Tangents = [.. tangents], Uv = [.. uv], SubMeshes = [.. parts] },
                [.. materials]);
    }

    /// <summary>The colour channel, which older files call "Diffuse". Some have both, with an image only in the older one.</summary>
    private static Schema.MaterialChannel? ColorOf(Schema.Material? material)
    {
        Schema.MaterialChannel? color = material?.FindChannel("BaseColor"), older = material?.FindChannel("Diffuse");
        return color?.Texture is null && older?.Texture is not null ? older : color ?? older;
    }

    private ImportedMaterial ReadMaterial(Schema.Material source)
    {
        Schema.MaterialChannel? color = ColorOf(source), surface = source.FindChannel("MetallicRoughness"), occlusion = source.FindChannel("Occlusion");
        Vector4 tint = color?.Color ?? Vector4.One;
        return new ImportedMaterial(source.Name ?? "")
        {
            BaseColor = Color.FromLinear(tint.AsVector3()) with { A = tint.W },
            BaseMap = ReadTexture(color, isColor: true),
            NormalMap = ReadTexture(source.FindChannel("Normal"), isColor: false),
            MetallicRoughness = ReadTexture(surface, isColor: false),
            Occlusion = ReadTexture(occlusion, isColor: false),
            Metallic = surface?.GetFactor("MetallicFactor") ?? 1,
            Roughness = surface?.GetFactor("RoughnessFactor") ?? 1,
            OcclusionStrength = occlusion?.GetFactor("OcclusionStrength") ?? 1
        };
    }

    private Texture? ReadTexture(Schema.MaterialChannel? channel, bool isColor)
    {
        if (channel?.Texture?.PrimaryImage is not { } image)
            return null;

        if (_textures.TryGetValue((image, isColor), out Texture? texture))
            return texture;

        byte[] packed = image.Content.Content.ToArray();
        TextureInfo info = ImageFile.ReadInfo(packed);
        if ((_pictures += (long)info.Width * info.Height) > MaxPixels)
            throw new BadDataException($"its {TooLargePictures}; together they can have {MaxPixels} pixels");
        ChargePixels((long)info.Width * info.Height);
        _textures.Add((image, isColor), texture = ImageFile.Read(packed, isColor).WithMips(TextureWrap.Repeat));
        return texture;
    }

    private void ChargePixels(long pixels)
    {
        if ((_pixels += pixels) > _maxPixels)
            throw new BadDataException($"it takes as much memory as {_pixels} pixels, and there is room for {_maxPixels}");
    }

    private static Vector3 FlipHandedness(Vector3 v) => v with { Z = -v.Z };
}
