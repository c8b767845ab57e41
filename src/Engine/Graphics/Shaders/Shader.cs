namespace Vantrel.Engine;

/// <summary>One way to draw with a shader: the picture itself, its shadow, its heat.</summary>
/// <param name="Tag">Which of the renderer's stages uses it: "Forward", "Depth", "Thermal" …</param>
/// <param name="Vertex">File of the vertex program.</param>
/// <param name="Fragment">File of the fragment program.</param>
public sealed record ShaderPass(string Tag, string Vertex, string Fragment)
{
    internal PassTag Stage { get; } = PassTag.Id(Tag);

    /// <summary>Files of the two programs that cut triangles into smaller ones and place the new corners; null for a pass without.</summary>
    public (string Control, string Evaluation)? Tessellation { get; init; }

    /// <summary>It is used only while the shader's <see cref="Shader.MaximumLod"/> is at least this. Then a later pass with its tag is.</summary>
    public int Lod { get; init; }

    /// <summary>State that this pass sets itself, whatever the material says.</summary>
    public IReadOnlyDictionary<ShaderProperty, int> State { get; init; } = new Dictionary<ShaderProperty, int>();
}

/// <summary>What a shader file says: parameters, keywords, passes. It is the same with and without a graphics card.</summary>
public sealed class Shader : EngineObject
{
    /// <summary>The engine's own switch for meshes that bend with bones.</summary>
    internal const string Skinned = "_SKINNED";

    private MaterialLayout? _layout;

    /// <summary>2000 opaque, 2450 cut-out, 3000 transparent.</summary>
    public int Queue { get; init; } = 2000;
    public IReadOnlyList<ShaderPropertyInfo> Properties { get; init; } = [];

    /// <summary>Switches of a material; each combination in use becomes a program of its own.</summary>
    public IReadOnlyList<string> Keywords { get; init; } = [];

    /// <summary>Switches that <see cref="ShaderGlobals"/> sets for all materials at once.</summary>
    public IReadOnlyList<string> GlobalKeywords { get; init; } = [];
    public IReadOnlyList<ShaderPass> Passes { get; init; } = [];

    /// <summary>Where its texts come from; null for a shader that only describes materials.</summary>
    public IShaderFiles? Files { get; init; }

    /// <summary>Leaves out the passes that ask for more, in all its materials.</summary>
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
        // Asked in every frame: a walk through an interface would leave an object behind each time.
        for (int i = 0; i < Properties.Count; i++)
        {
            if (Properties[i].Id == property)
                return Properties[i];
        }

        return null;
    }

    /// <summary>The number of the pass with this tag, or -1.</summary>
    public int PassFor(PassTag tag)
    {
        for (int i = 0; i < Passes.Count; i++)
        {
            if (Passes[i].Stage == tag && Passes[i].Lod <= MaximumLod)
                return i;
        }

        return -1;
    }

    /// <summary>The switches that are on for a material, a bit each: the material's, the global ones, the engine's.</summary>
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

    /// <summary>The switch of a keyword that materials set; 0 if there is none.</summary>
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
