namespace Vantrel.Engine;

/// <summary>One pass of a shader with some of its switches on, as the graphics card runs it.</summary>
internal abstract class ShaderProgram(Shader shader, int pass, ulong switches)
{
    private static int _last;

    public Shader Shader { get; } = shader;
    public ShaderPass Pass { get; } = shader.Passes[pass];
    public ulong Switches { get; } = switches;

    /// <summary>Sorts programs, so that each is switched to only once.</summary>
    public int Order { get; } = Interlocked.Increment(ref _last);

    /// <summary>False while its text has never compiled.</summary>
    public abstract bool Works { get; }
}
