namespace Vantrel.Engine;

/// <summary>A texture that a program reads.</summary>
/// <param name="Index">Index among the textures of the shader's materials, or -1 for a texture of <see cref="ShaderGlobals"/>.</param>
/// <param name="IsShadowMap">Whether it is a shadow sampler, which returns light instead of a colour.</param>
internal readonly record struct ShaderSampler(ShaderProperty Property, int Index, TextureShape Shape, bool IsShadowMap);

/// <summary>Shader variant on the GPU: one pass of a shader with some of its keywords on.</summary>
internal abstract class ShaderProgram(Shader shader, int pass, ulong switches)
{
    protected static readonly ShaderProperty SceneDepth = ShaderProperty.Id("_SceneDepth");
    protected static readonly ShaderProperty SceneColor = ShaderProperty.Id("_SceneColor");

    private static int _last;

    public Shader Shader { get; } = shader;
    public ShaderPass Pass { get; } = shader.Passes[pass];
    public ulong KeywordMask { get; } = switches;

    /// <summary>Sort key, so that the renderer seldom switches programs.</summary>
    public int Order { get; } = Interlocked.Increment(ref _last);

    /// <summary>Changes each time the program has been compiled, as after an edit of its source.</summary>
    public int Version { get; protected set; }

    /// <summary>False while the program has never compiled.</summary>
    public abstract bool Works { get; }

    /// <summary>Copies of the unfinished frame that the program reads.</summary>
    public PassInputs Reads { get; protected set; }

    /// <summary>The textures that the program reads. Their index in this list is the texture unit.</summary>
    public List<ShaderSampler> Samplers { get; } = [];
}
