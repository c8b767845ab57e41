using System.Text.Json.Serialization;

namespace Vantrel.Engine;

/// <summary>The JSON part of a GLB file, as far as the game reads and writes it. Numbers that refer to something are null if there is nothing.</summary>
internal sealed class Gltf
{
    public GltfAsset? Asset { get; set; }
    public string[]? ExtensionsRequired { get; set; }
    public int? Scene { get; set; }
    public GltfScene[]? Scenes { get; set; }
    public GltfNode[]? Nodes { get; set; }
    public GltfMesh[]? Meshes { get; set; }
    public GltfSkin[]? Skins { get; set; }
    public GltfAnimation[]? Animations { get; set; }
    public GltfMaterial[]? Materials { get; set; }
    public GltfAccessor[]? Accessors { get; set; }
    public GltfBufferView[]? BufferViews { get; set; }
    public GltfBuffer[]? Buffers { get; set; }
}

/// <summary>Written by the compiler. To look for all these members while the game runs would hold the first model up for a tenth of a second.</summary>
[JsonSourceGenerationOptions(PropertyNamingPolicy = JsonKnownNamingPolicy.CamelCase, DefaultIgnoreCondition = JsonIgnoreCondition.WhenWritingNull)]
[JsonSerializable(typeof(Gltf))]
internal sealed partial class GltfJson : JsonSerializerContext;

internal sealed record GltfAsset(string? Version, string? Generator);

internal sealed record GltfScene(int[]? Nodes);

internal sealed record GltfMaterial(string? Name);

internal sealed record GltfBuffer(long ByteLength);

internal sealed record GltfBufferView(int Buffer, long ByteLength, long ByteOffset = 0, int? ByteStride = null);

internal sealed class GltfNode
{
    public string? Name { get; set; }
    public int? Mesh { get; set; }
    public int? Skin { get; set; }
    public int[]? Children { get; set; }
    public float[]? Translation { get; set; }
    public float[]? Rotation { get; set; }
    public float[]? Scale { get; set; }
    public float[]? Matrix { get; set; }
}

internal sealed record GltfMesh(string? Name, GltfPrimitive[]? Primitives, GltfMeshExtras? Extras = null);

/// <summary>Names of blend shapes: not part of the format, but every modelling program writes them here.</summary>
internal sealed record GltfMeshExtras(string[]? TargetNames);

internal sealed class GltfPrimitive
{
    public const int Triangles = 4;

    public Dictionary<string, int>? Attributes { get; set; }
    public int? Indices { get; set; }
    public int? Material { get; set; }
    public int? Mode { get; set; }
    public Dictionary<string, int>[]? Targets { get; set; }
}

internal sealed record GltfSkin(int[]? Joints, int? InverseBindMatrices, string? Name = null);

internal sealed record GltfAnimation(string? Name, GltfChannel[]? Channels, GltfSampler[]? Samplers, GltfClipExtras? Extras = null);

internal sealed record GltfChannel(int Sampler, GltfTarget? Target);

internal sealed record GltfTarget(int? Node, string? Path);

internal sealed record GltfSampler(int Input, int Output, string? Interpolation = null);

/// <summary>What this game's clips have beyond the format.</summary>
internal sealed record GltfClipExtras(float? Length, bool? Loops, GltfClipEvent[]? Events);

internal sealed record GltfClipEvent(float Time, string? Name);

internal sealed class GltfAccessor
{
    public int? BufferView { get; set; }
    public long? ByteOffset { get; set; }
    public GltfComponent ComponentType { get; set; }
    public bool? Normalized { get; set; }
    public int Count { get; set; }
    public string? Type { get; set; }
    public float[]? Min { get; set; }
    public float[]? Max { get; set; }
    public GltfSparse? Sparse { get; set; }
}

internal enum GltfComponent { Byte = 5120, UnsignedByte = 5121, Short = 5122, UnsignedShort = 5123, UnsignedInt = 5125, Float = 5126 }

internal sealed record GltfSparse(int Count, GltfSparsePart? Indices, GltfSparsePart? Values);

internal sealed record GltfSparsePart(int BufferView, long ByteOffset, GltfComponent ComponentType);
