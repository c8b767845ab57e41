using System.Buffers;
using System.Text;
using System.Text.Json;
using Schema = SharpGLTF.Schema2;

namespace Vantrel.Engine;

/// <summary>Thrown for a model that cannot be read, or takes too much.</summary>
/// <param name="cause">Its message is the reason.</param>
/// <param name="pixels">Memory of what had been read until then, counted as <see cref="ImportedModel.Pixels"/>.</param>
public sealed class ModelRefusedException(Exception cause, long pixels) : BadDataException(cause.Message, cause)
{
    /// <inheritdoc cref="ModelRefusedException" path="/param[@name='pixels']"/>
    public long Pixels { get; } = pixels;
}

/// <summary>
/// Reads the static models that players bring, in the many forms that glTF allows. The game's own files are read by the simpler
/// <see cref="GlbReader"/>. For any thread.
/// </summary>
public sealed class ModelImporter
{
    private const int MaxDepth = 256;

    /// <summary>
    /// Limits on corners: a few bytes can claim any number of them, and primitives that share corners get copies of their own. An honest file
    /// has hardly more than one for each byte.
    /// </summary>
    private const int MaxCorners = 1 << 22, MaxCornersPerByte = 16;

    /// <summary>Limit on the extensions that an object or the file lists: the library searches the whole list for each one that it needs.</summary>
    private const int MaxExtensions = 100;

    /// <summary>Limit on the values and lists in the JSON: while it is read, each takes up to a hundred bytes. Honest files keep theirs in the binary part.</summary>
    private const int MaxJsonValues = 1 << 23;

    /// <summary>Limit on all images of a model together: a decoded one may be a thousand times as large as the encoded one.</summary>
    public const long MaxPixels = 8192 * 8192;

    /// <summary>Limit on the memory of a file, or of all files of a design together, counted in pixels.</summary>
    public const long MaxMemory = 4 * MaxPixels;

    /// <summary>Pixels that take as much memory as a corner or a JSON object. All count together, since there may be many small models.</summary>
    private const int PixelsPerCorner = 16, PixelsPerThing = 1000;

    private const string TooManyCorners = "corners are too many", Compression = "_compression", TooLargePictures = "pictures are too large";

    private readonly Dictionary<Schema.Mesh, (Mesh? Mesh, int[] Materials)> _meshes = [];
    private readonly Dictionary<(ReadOnlyMemory<byte> Image, bool IsColor), Texture> _textures = [];
    private readonly HashSet<Schema.Node> _nodes = [];
    private readonly long _fileLength, _maxPixels;
    private long _pixels, _pictures, _encodedBytes;

    private ModelImporter(long fileLength, long maxPixels) => (_fileLength, _maxPixels) = (fileLength, maxPixels);

    /// <summary>Whether a model was refused because it has too many corners.</summary>
    public static bool IsTooDetailed(BadDataException refusal) => refusal.Message.Contains(TooManyCorners, StringComparison.Ordinal);

    /// <summary>Whether a model was refused because its images together have too many pixels.</summary>
    public static bool HasTooLargePictures(BadDataException refusal) => refusal.Message.Contains(TooLargePictures, StringComparison.Ordinal);

    /// <summary>
    /// Whether a model was refused because its compression, such as Draco, needs a decoder of its own. The message names the extension.
    /// </summary>
    public static bool IsCompressed(BadDataException refusal) => refusal.Message.Contains(Compression, StringComparison.Ordinal);

    /// <param name="glb">The file.</param>
    /// <param name="maxPixels">Memory that the other files of the design have left, counted as <see cref="ImportedModel.Pixels"/>.</param>
    /// <exception cref="ModelRefusedException">The file cannot be read, or takes too much.</exception>
    public static ImportedModel Read(byte[] glb, long maxPixels = MaxMemory)
    {
        var reader = new ModelImporter(glb.Length, maxPixels);
        try
        {
            // Objects that a file only lists take a thousand times its own size, so they are charged before the library reads them.
            reader.ChargePixels(GlbFile.CountInJson(glb, "{"u8) * PixelsPerThing);
            if (GlbFile.CountInJson(glb, ",["u8) > MaxJsonValues)
                throw new BadDataException("its description is too long");

            // Fill in the length of the file, which some programs leave out. Without it, the library allocates as much for each chunk as
            // the chunk claims.
            const int head = 12;
            if (glb.Length >= head && BitConverter.ToUInt32(glb, 8) < head)
                BitConverter.TryWriteBytes((glb = [.. glb]).AsSpan(8), glb.Length);

            // Read from memory, so the library cannot open files that this one names. Skip its checks: they compare everything with
            // everything, so a small file could keep them busy for hours, and they refuse a file for faults that do no harm here.
            var settings = new Schema.ReadSettings { Validation = SharpGLTF.Validation.ValidationMode.Skip, JsonPreprocessor = Strip };
            return reader.Read(Schema.ModelRoot.ParseGLB(glb, settings));
        }
        catch (Exception e)
        {
            // The library reports a damaged file by a dozen kinds of exceptions.
            throw new ModelRefusedException(e, reader._pixels);
        }
    }

    /// <summary>
    /// Removes empty lists, which the library refuses, and everything that animates the model. Works token by token, since the lists of
    /// strangers may be long.
    /// </summary>
    private static string Strip(string json)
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
                    if (name.StartsWith("extensions", StringComparison.Ordinal) && CountItems(reader) > MaxExtensions)
                        throw new BadDataException($"it lists more than {MaxExtensions} extensions at once");
                    if (name == "extensionsRequired")
                        ThrowIfCompressed(reader);
                    if (isEmpty || moves)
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

    /// <summary>Refuses a compressed file by the name of its compression. The library may only notice that a buffer is too short.</summary>
    private static void ThrowIfCompressed(Utf8JsonReader reader)
    {
        using JsonDocument required = JsonDocument.ParseValue(ref reader);
        if (required.RootElement.GetRawText() is var names && names.Contains(Compression, StringComparison.Ordinal))
            throw new BadDataException($"it needs {names}");
    }

    /// <summary>Counts the items of the list or object that follows the reader's position.</summary>
    private static int CountItems(Utf8JsonReader reader)
    {
        int items = 0;
        for (reader.Read(); reader.Read() && reader.TokenType is not (JsonTokenType.EndArray or JsonTokenType.EndObject); items++)
            reader.Skip();
        return items;
    }

    private ImportedModel Read(Schema.ModelRoot file)
    {
        long corners = file.LogicalMeshes.SelectMany(static mesh => mesh.Primitives).Sum(CountCorners), most = Math.Min(MaxCorners, MaxCornersPerByte * _fileLength);
        if (corners > most)
            throw new BadDataException($"{corners} {TooManyCorners}; there can be {most}");
        ChargePixels(corners * PixelsPerCorner);

        List<GlbNode> roots = ReadNodes((file.DefaultScene ?? file.LogicalScenes.FirstOrDefault())?.VisualChildren ?? [], depth: 0);
        ImportedMaterial[] materials = [.. file.LogicalMaterials.Select(ReadMaterial)];
        return new ImportedModel(roots, materials, [.. _meshes.Values.Select(static made => made.Mesh).OfType<Mesh>()], [.. _textures.Values], _pixels);
    }

    /// <summary>Counts the corners of a primitive, and the indices that join them to triangles. A negative number counts as a huge one.</summary>
    private static long CountCorners(Schema.MeshPrimitive piece)
    {
        long corners = (uint)(piece.GetVertexAccessor("POSITION")?.Count ?? 0);
        if (piece.IndexAccessor is not { } indices)
            return corners;

        // A primitive with few indices copies few corners, but the library unpacks the whole of a sparse list.
        uint joined = (uint)indices.Count;
        return joined + (piece.VertexAccessors.Values.Any(static list => list.IsSparse) ? corners : Math.Min(corners, joined));
    }

    private List<GlbNode> ReadNodes(IEnumerable<Schema.Node> siblings, int depth)
    {
        // Deeper recursion could fill the stack, which would end the game.
        if (depth > MaxDepth)
            throw new BadDataException($"its nodes hang more than {MaxDepth} deep");

        var nodes = new List<GlbNode>();
        var names = new Dictionary<string, int>();
        foreach (Schema.Node source in siblings)
        {
            // A few nodes that name each other, or are named again and again, would become millions.
            if (!_nodes.Add(source))
                throw new BadDataException($"its node {source.LogicalIndex} stands in several places");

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
            node.Children.AddRange(ReadNodes(source.VisualChildren, depth + 1));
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
            if (piece.GetVertexAccessor("POSITION") is not { } corners)
                continue;

            // Points and lines have no triangles. The file's fronts run counter-clockwise, ours clockwise. Without indices, the library
            // joins the corners of the first list, which may be longer than that of the positions.
            IEnumerable<(int A, int B, int C)> triangles = piece.GetTriangleIndices();
            if (piece.IndexAccessor is null)
                triangles = triangles.TakeWhile(triangle => triangle.C < corners.Count);
            int[] own = [.. triangles.SelectMany(static triangle => (int[])[triangle.A, triangle.C, triangle.B])];
            if (own.Length == 0)
                continue;

            IReadOnlyList<Vector3> places = corners.AsVector3Array();
            if (places.Count < corners.Count || own.Any(corner => (uint)corner >= corners.Count))
                throw new BadDataException("its triangles name corners that it does not have");

            // Primitives may share a long list of corners. One with few triangles takes only those that it uses.
            int[]? used = own.Length < corners.Count ? [.. own.Distinct().Order()] : null;
            if (used is not null)
                own = [.. own.Select(corner => Array.BinarySearch(used, corner))];

            Vector3[] ownPositions = [.. Shown(places).Select(FlipHandedness)];
            if (Array.Exists(ownPositions, static place => !float.IsFinite(place.X + place.Y + place.Z)))
                throw new BadDataException("its corners have no place");
            int first = positions.Count;
            parts.Add(new SubMesh(indices.Count, own.Length));
            materials.Add(piece.Material?.LogicalIndex ?? -1);
            indices.AddRange(own.Select(corner => corner + first));
            positions.AddRange(ownPositions);

            Schema.MaterialChannel? color = ColorOf(piece.Material);
            Matrix3x2 mapping = color?.TextureTransform?.Matrix ?? Matrix3x2.Identity;
            int set = color?.TextureTransform?.TextureCoordinateOverride ?? color?.TextureCoordinate ?? 0;
            Vector2[] mapped = [.. (Values<Vector2>($"TEXCOORD_{set}") ?? Values<Vector2>("TEXCOORD_0"))?.Select(at => Vector2.Transform(at, mapping)).Select(static at => at with { Y = 1 - at.Y })
                ?? new Vector2[ownPositions.Length]];
            Vector3[] facing = Complete(Values<Vector3>("NORMAL")?.Select(static normal => Unit(FlipHandedness(normal))),
                static normal => normal, () => MeshNormals.Smooth(ownPositions, own));
            normals.AddRange(facing);
            uv.AddRange(mapped);
            tangents.AddRange(Complete(Values<Vector4>("TANGENT")?.Select(static tangent => new Vector4(Unit(FlipHandedness(tangent.AsVector3())), tangent.W > 0 ? -1 : 1)),
                static tangent => tangent.AsVector3(), () => MeshNormals.Tangents(ownPositions, facing, mapped, own)));

            // A list of another length belongs to other corners.
            IEnumerable<T>? Values<T>(string name) where T : unmanaged =>
                piece.GetVertexAccessor(name) is { } list && list.Count == corners.Count && list.AsArrayOf<T>() is { } all && all.Count == corners.Count ? Shown(all) : null;

            IEnumerable<T> Shown<T>(IReadOnlyList<T> all) => used is null ? all : used.Select(corner => all[corner]);
        }

        return parts.Count == 0
            ? (null, [])
            : (new Mesh([.. positions], [.. indices]) { Name = source.Name ?? "", Normals = [.. normals], Tangents = [.. tangents], Uv = [.. uv], SubMeshes = [.. parts] },
                [.. materials]);
    }

    /// <summary>Computes those normals or tangents that the file does not have, or that have no direction in it.</summary>
    /// <param name="given">The file's own, with the length 1 where they have a direction.</param>
    /// <param name="direction">Returns the direction of one.</param>
    /// <param name="compute">Computes all of them.</param>
    private static T[] Complete<T>(IEnumerable<T>? given, Func<T, Vector3> direction, Func<T[]> compute)
    {
        if (given is null)
            return compute();

        T[]? computed = null;
        return [.. given.Select((value, corner) => direction(value).LengthSquared() is > 0.5f and < 2 ? value : (computed ??= compute())[corner])];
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
        Vector4 tint = Vector4.Clamp(color?.Color ?? Vector4.One, Vector4.Zero, Vector4.One);
        return new ImportedMaterial(source.Name ?? "")
        {
            BaseColor = Color.FromLinear(tint.AsVector3()) with { A = tint.W },
            BaseMap = ReadTexture(color, isColor: true),
            NormalMap = ReadTexture(source.FindChannel("Normal"), isColor: false),
            MetallicRoughness = ReadTexture(surface, isColor: false),
            Occlusion = ReadTexture(occlusion, isColor: false),
            Metallic = FactorOf(surface, "MetallicFactor"),
            Roughness = FactorOf(surface, "RoughnessFactor"),
            OcclusionStrength = FactorOf(occlusion, "OcclusionStrength")
        };

        static float FactorOf(Schema.MaterialChannel? channel, string name) => Math.Clamp(channel?.GetFactor(name) ?? 1, 0, 1);
    }

    private Texture? ReadTexture(Schema.MaterialChannel? channel, bool isColor)
    {
        if (channel?.Texture?.PrimaryImage is not { } image)
            return null;

        ReadOnlyMemory<byte> content = image.Content.Content;
        if (_textures.TryGetValue((content, isColor), out Texture? texture))
            return texture;

        // Many images could share most of their bytes. Honest ones share all or none, and are read twice at most, as colours and as other data.
        if ((_encodedBytes += content.Length) > 2 * _fileLength)
            throw new BadDataException("its pictures lie in each other");

        byte[] packed = content.ToArray();
        TextureInfo info = ImageFile.ReadInfo(packed);
        if ((_pictures += (long)info.Width * info.Height) > MaxPixels)
            throw new BadDataException($"its {TooLargePictures}; together they can have {MaxPixels} pixels");
        ChargePixels((long)info.Width * info.Height);
        _textures.Add((content, isColor), texture = ImageFile.Read(packed, isColor).WithMips(TextureWrap.Repeat));
        return texture;
    }

    private void ChargePixels(long pixels)
    {
        if (_pixels + pixels > _maxPixels)
            throw new BadDataException($"it takes as much memory as {_pixels + pixels} pixels, and there is room for {_maxPixels}");
        _pixels += pixels;
    }

    /// <summary>Normalises a vector, unless its length is 1 already but for rounding. Without a direction, the result is not finite or 0.</summary>
    private static Vector3 Unit(Vector3 v) => v.LengthSquared() is > 0.99f and < 1.01f ? v : Vector3.Normalize(v);

    private static Vector3 FlipHandedness(Vector3 v) => v with { Z = -v.Z };
}
