using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

/// <summary>
/// A shader program that is being built. Compile errors are not queried before <see cref="Finish"/>, so that drivers can compile in
/// parallel.
/// </summary>
internal sealed class GlBuild
{
    private const ProgramPropertyARB CompletionStatus = (ProgramPropertyARB)0x91B1;

    private readonly GL _gl;
    private readonly GlProgramCache? _cache;
    private readonly (uint Shader, ShaderSource Text)[] _stages = [];
    private readonly string? _fault;
    private readonly string _key = "";

    public GlBuild(GL gl, string fault)
    {
        _gl = gl;
        _fault = fault;
    }

    public GlBuild(GL gl, GlProgramCache? cache, (ShaderType Stage, ShaderSource Text)[] stages)
    {
        _gl = gl;
        _cache = cache;
        Program = gl.CreateProgram();
        if (cache is not null)
        {
            _key = cache.KeyOf(string.Concat(stages[..^1].Select(static stage => stage.Text.Text)), stages[^1].Text.Text);
            if (cache.TryLoad(_key, Program))
                return;
            gl.ProgramParameter(Program, ProgramParameterPName.BinaryRetrievableHint, 1);
        }

        _stages = [.. stages.Select(stage => (Compile(stage.Stage, stage.Text.Text), stage.Text))];
        foreach ((uint shader, _) in _stages)
            gl.AttachShader(Program, shader);
        gl.LinkProgram(Program);
    }

    public uint Program { get; private set; }

    /// <param name="canAsk">Whether the driver can report that it is done. If not, only <see cref="Finish"/> tells.</param>
    public bool IsDone(bool canAsk)
    {
        if (!canAsk || _stages.Length == 0)
            return true;

        _gl.GetProgram(Program, CompletionStatus, out int isDone);
        return isDone != 0;
    }

    /// <summary>Returns what is wrong with the sources, or null; then <see cref="Program"/> is ready.</summary>
    public string? Finish()
    {
        if (_fault is not null || _stages.Length == 0)
            return _fault;

        string? fault = _stages.Select(stage => FaultOf(stage.Shader, stage.Text)).FirstOrDefault(static found => found is not null) ?? LinkFault();
        foreach ((uint shader, _) in _stages)
            _gl.DeleteShader(shader);
        if (fault is null)
        {
            _cache?.Save(_key, Program);
            return null;
        }

        _gl.DeleteProgram(Program);
        Program = 0;
        return fault;
    }

    /// <summary>Deletes a program that is no longer needed.</summary>
    public void Cancel()
    {
        foreach ((uint shader, _) in _stages)
            _gl.DeleteShader(shader);
        _gl.DeleteProgram(Program);
    }

    private uint Compile(ShaderType stage, string text)
    {
        uint number = _gl.CreateShader(stage);
        _gl.ShaderSource(number, text);
        _gl.CompileShader(number);
        return number;
    }

    private string? FaultOf(uint shader, ShaderSource text)
    {
        _gl.GetShader(shader, ShaderParameterName.CompileStatus, out int isGood);
        return isGood != 0 ? null : text.Explain(_gl.GetShaderInfoLog(shader));
    }

    private string? LinkFault()
    {
        _gl.GetProgram(Program, ProgramPropertyARB.LinkStatus, out int isGood);
        return isGood != 0 ? null : $"Its vertex and fragment programs do not fit together: {_gl.GetProgramInfoLog(Program).Trim()}";
    }
}
