using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

/// <summary>The device's shader programs. They are built when first asked for. Edited files can be compiled again.</summary>
internal sealed class GlPrograms(GL gl, GlProgramCache? cache) : IDisposable
{
    private readonly Dictionary<(Shader Shader, int Pass, ulong Switches), GlProgram> _programs = [];
    private readonly Dictionary<(IShaderFiles From, string Name), DateTime> _edited = [];
    private readonly HashSet<string> _told = [];

    public GlProgram Get(Shader shader, int pass, ulong switches)
    {
        GlProgram program = Begin(shader, pass, switches);
        if (program.IsBuilding)
            Finish(program);
        return program;
    }

    /// <summary>Returns a program, and starts to build it if it is new.</summary>
    public GlProgram Begin(Shader shader, int pass, ulong switches)
    {
        if (!_programs.TryGetValue((shader, pass, switches), out GlProgram? program))
        {
            program = new GlProgram(gl, cache, shader, pass, switches);
            _programs.Add((shader, pass, switches), program);
            program.Begin();
        }

        return program;
    }

    /// <summary>Recompiles edited shaders. A source that does not compile leaves the last good program in place.</summary>
    public void ReloadEdited()
    {
        var changed = _edited.Where(static e => e.Key.From.EditedAt(e.Key.Name) is { } now && now != e.Value).Select(static e => e.Key).ToList();
        if (changed.Count == 0)
            return;

        foreach ((IShaderFiles from, string name) in changed)
            Watch(from, name);

        _told.Clear();
        int count = 0;
        foreach (GlProgram program in _programs.Values)
        {
            if (changed.Exists(c => program.Files.Contains(c.Name)) && Build(program))
                count++;
        }

        EngineLog.Info($"{string.Join(", ", changed.Select(static c => c.Name))} changed: {count} shader programs are new.");
    }

    /// <summary>Writes the source of each stage to a file: NAME.vert, NAME.frag and so on.</summary>
    public void Write(string folder)
    {
        Directory.CreateDirectory(folder);
        foreach (GlProgram program in _programs.Values.Where(static program => program.Works))
        {
            foreach ((ShaderType stage, ShaderSource text) in program.ReadTexts())
                File.WriteAllText(Path.Combine(folder, $"{program.Name}.{EndingOf(stage)}"), text.Text);
        }

        static string EndingOf(ShaderType stage) => stage switch
        {
            ShaderType.VertexShader => "vert",
            ShaderType.TessControlShader => "tesc",
            ShaderType.TessEvaluationShader => "tese",
            _ => "frag"
        };
    }

    public void Dispose()
    {
        foreach (GlProgram program in _programs.Values)
            program.Delete();
    }

    private bool Build(GlProgram program)
    {
        program.Begin();
        return Finish(program);
    }

    private bool Finish(GlProgram program)
    {
        string? fault = program.Finish();
        IShaderFiles files = program.Shader.Files ?? Shaders.BuiltIn;
        foreach (string name in program.Files)
            Watch(files.EditedAt(name) is null ? Shaders.BuiltIn : files, name);

        // The same fault in many programs is reported once.
        if (fault is not null && _told.Add(fault))
            EngineLog.Error($"{(files.Owner.Length > 0 ? $"Package '{files.Owner}': " : "")}shader '{program.Shader.Name}' does not compile.\n{fault}");
        return fault is null;
    }

    private void Watch(IShaderFiles from, string name)
    {
        if (from.EditedAt(name) is { } time)
            _edited[(from, name)] = time;
    }
}
