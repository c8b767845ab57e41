namespace Vantrel.Engine;

/// <summary>A texture that a program reads.</summary>
/// <param name="Index">Its number among the textures of the shader's materials, or -1 if <see cref="ShaderGlobals"/> has it.</param>
/// <param name="IsShadowMap">It reads a shadow map, which answers with light instead of a colour.</param>
internal readonly record struct ShaderSampler(ShaderProperty Property, int Index, TextureShape Shape, bool IsShadowMap);

/// <summary>One pass of a shader with some of its switches on, as the graphics card runs it.</summary>
internal abstract class ShaderProgram(Shader shader, int pass, ulong switches)
{
    protected static readonly ShaderProperty SceneDepth = ShaderProperty.Id("_SceneDepth");
    protected static readonly ShaderProperty SceneColor = ShaderProperty.Id("_SceneColor");

    private static int _last;

    public Shader Shader { get; } = shader;
    public ShaderPass Pass { get; } = shader.Passes[pass];
    public ulong KeywordMask { get; } = switches;

    /// <summary>Sorts programs, so that each is switched to only once.</summary>
    public int Order { get; } = Interlocked.Increment(ref _last);

    /// <summary>Changes when an edited text has taken the place of the old one.</summary>
    public int Version { get; protected set; }

    /// <summary>False while its text has never compiled.</summary>
    public abstract bool Works { get; }

    /// <summary>Copies of the picture so far that it looks at.</summary>
    public PassInputs Reads { get; protected set; }

    /// <summary>The place in the list is the texture unit.</summary>
    public List<ShaderSampler> Samplers { get; } = [];
}
