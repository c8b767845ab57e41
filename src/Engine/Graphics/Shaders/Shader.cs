namespace Vantrel.Engine;

/// <summary>One pass of a shader, such as the normal image, its shadow or its heat.</summary>
/// <param name="Tag">What the pass is for: "Forward", "Depth", "Thermal" …</param>
/// <param name="Vertex">File of the vertex program.</param>
/// <param name="Fragment">File of the fragment program.</param>
public sealed record ShaderPass(string Tag, string Vertex, string Fragment)
{
    internal PassTag Stage { get; } = PassTag.Id(Tag);

    /// <summary>Files of the tessellation control and evaluation programs; null for a pass without.</summary>
    public (string Control, string Evaluation)? Tessellation { get; init; }

    /// <summary>
    /// The pass is used only while the shader's <see cref="Shader.MaximumLod"/> is at least this number. Otherwise a later pass with the
    /// same tag is used.
    /// </summary>
    public int Lod { get; init; }

    /// <summary>State that the pass sets itself, whatever the material says.</summary>
    public IReadOnlyDictionary<ShaderProperty, int> State { get; init; } = new Dictionary<ShaderProperty, int>();
}

/// <summary>The content of a shader file: parameters, keywords, passes. The same with and without a graphics device.</summary>
public sealed class Shader : EngineObject
{
    /// <summary>The engine's own keyword for skinned meshes.</summary>
    internal const string Skinned = "_SKINNED";

    private MaterialLayout? _layout;

    /// <summary>Render queue: 2000 opaque, 2450 cut-out, 3000 transparent.</summary>
    public int Queue { get; init; } = 2000;
    public IReadOnlyList<ShaderPropertyInfo> Properties { get; init; } = [];

    /// <summary>Keywords that a material can set. Each combination in use is compiled as a variant of its own.</summary>
    public IReadOnlyList<string> Keywords { get; init; } = [];

    /// <summary>Keywords that <see cref="ShaderGlobals"/> sets for all materials at once.</summary>
    public IReadOnlyList<string> GlobalKeywords { get; init; } = [];
    public IReadOnlyList<ShaderPass> Passes { get; init; } = [];

    /// <summary>Where the GLSL files are; null stands for the built-in ones.</summary>
    public IShaderFiles? Files { get; init; }

    /// <summary>Disables the passes with a higher <see cref="ShaderPass.Lod"/>, in all materials.</summary>
    public int MaximumLod
    {
        get;
        set
        {
            field = value;
            ShaderGlobals.InvalidateVariants();
        }
    } = int.MaxValue;

    internal MaterialLayout Layout => _layout ??= new MaterialLayout(this);

    public ShaderPropertyInfo? Find(ShaderProperty property)
    {
        // A plain loop, because this runs in every frame, and enumerating an interface would allocate each time.
        for (int i = 0; i < Properties.Count; i++)
        {
            if (Properties[i].Id == property)
                return Properties[i];
        }

        return null;
    }

    /// <summary>Index of the first enabled pass with this tag, or -1.</summary>
    public int PassFor(PassTag tag)
    {
        for (int i = 0; i < Passes.Count; i++)
        {
            if (Passes[i].Stage == tag && Passes[i].Lod <= MaximumLod)
                return i;
        }

        return -1;
    }

    /// <summary>Bit mask of the keywords that are on for a material: the material's, the global ones, the engine's.</summary>
    internal ulong KeywordMaskFor(Material material, bool isSkinned)
    {
        ulong switches = 0;
        int bit = 0;
        foreach (string keyword in Keywords)
            Take(material.HasKeyword(keyword));
        foreach (string keyword in GlobalKeywords)
            Take(ShaderGlobals.HasKeyword(keyword));
        Take(isSkinned);
        return switches;

        void Take(bool isOn) => switches |= (isOn ? 1UL : 0UL) << bit++;
    }

    /// <summary>Bit of a keyword that materials set; 0 if there is none.</summary>
    internal ulong KeywordBit(string keyword)
    {
        int bit = 0;
        while (bit < Keywords.Count && Keywords[bit] != keyword)
            bit++;
        return bit < Keywords.Count ? 1UL << bit : 0;
    }

    internal IEnumerable<string> NamesOf(ulong switches) =>
        Keywords.Concat(GlobalKeywords).Append(Skinned).Where((_, bit) => (switches >> bit & 1) != 0);
}
