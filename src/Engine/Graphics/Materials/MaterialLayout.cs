using System.Text;

namespace Vantrel.Engine;

/// <summary>
/// Layout of a shader's material values. All materials of a frame share one storage buffer, with a record each. The engine generates the
/// matching GLSL, because drivers drop parameters that a program does not use.
/// </summary>
internal sealed class MaterialLayout
{
    private readonly List<(ShaderPropertyInfo Info, int Place)> _numbers = [];

    public MaterialLayout(Shader shader)
    {
        // Vectors first, then single numbers, four to a vector.
        int vectors = 0;
        foreach (ShaderPropertyInfo info in shader.Properties)
        {
            if (info.Kind is ShaderPropertyKind.Vector or ShaderPropertyKind.Color)
                _numbers.Add((info, vectors++ * 4));
        }

        int offset = vectors * 4;
        foreach (ShaderPropertyInfo info in shader.Properties)
        {
            if (info.Kind == ShaderPropertyKind.Float)
                _numbers.Add((info, offset++));
        }

        Size = Math.Max(1, (offset + 3) / 4);
        Textures = [.. shader.Properties.Where(static p => p.Kind == ShaderPropertyKind.Texture)];
        Declaration = Declare();
    }

    /// <summary>Length of a record in vectors.</summary>
    public int Size { get; }
    public ShaderPropertyInfo[] Textures { get; }

    /// <summary>GLSL that declares the values and textures.</summary>
    public string Declaration { get; }

    /// <summary>Writes a record. Colours are converted to linear here, once, instead of for every pixel.</summary>
    public void Pack(Material material, ShaderValues? overrides, Span<Vector4> record)
    {
        record.Clear();
        foreach ((ShaderPropertyInfo info, int offset) in _numbers)
        {
            if ((overrides is null || !overrides.TryGet(info.Id, out Vector4 value)) && !material.TryGet(info.Id, out value))
                value = info.Default;
            if (info.Kind == ShaderPropertyKind.Float)
                record[offset / 4][offset % 4] = value.X;
            else if (info.Kind == ShaderPropertyKind.Vector)
                record[offset / 4] = value;
            else
                record[offset / 4] = (Vector4)new Color(value.X, value.Y, value.Z, value.W).Linear;
        }
    }

    private string Declare()
    {
        var text = new StringBuilder();
        if (_numbers.Count > 0)
        {
            // A fragment program that serves many shaders can test these macros, such as HAS_Heat.
            foreach ((ShaderPropertyInfo info, int _) in _numbers)
                text.Append($"#define HAS{info.Id.Name} 1\n");

            text.Append("layout(std430, binding = 2) readonly buffer MaterialRecords { vec4 materialRecords[]; };\n");
            text.Append("struct Material {");
            foreach ((ShaderPropertyInfo info, int _) in _numbers)
                text.Append(info.Kind == ShaderPropertyKind.Float ? " float " : " vec4 ").Append(info.Id.Name).Append(';');

            text.Append(" };\nMaterial readMaterial(uint at) { return Material(");
            for (int i = 0; i < _numbers.Count; i++)
            {
                (ShaderPropertyInfo info, int offset) = _numbers[i];
                text.Append(i == 0 ? "" : ", ").Append($"materialRecords[at + {offset / 4}u]");
                if (info.Kind == ShaderPropertyKind.Float)
                    text.Append('.').Append("xyzw"[offset % 4]);
            }

            text.Append("); }\n");
        }

        foreach (ShaderPropertyInfo texture in Textures)
            text.Append($"uniform {SamplerType(texture.Shape)} {texture.Id.Name};\n");
        return text.ToString();
    }

    private static string SamplerType(TextureShape shape) => shape switch
    {
        TextureShape.Array => "sampler2DArray",
        TextureShape.Cube => "samplerCube",
        TextureShape.Volume => "sampler3D",
        _ => "sampler2D"
    };
}
