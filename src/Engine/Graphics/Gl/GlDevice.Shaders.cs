/*
 * Controls when shader programs are compiled, to keep that work out of busy frames. The precompile
 * methods only start builds; AreVariantsReady and HasProgram ask whether they are done, while
 * Program gets its program without asking. BeginFrame looks for edited files and sets _buildTime
 * back to zero, and HasProgram adds to it until the frame's budget is spent.
 */
using System.Diagnostics;

namespace Vantrel.Engine.Gl;

public sealed partial class GlDevice
{
    private static readonly TimeSpan EditInterval = TimeSpan.FromSeconds(0.25);

    /// <summary>Time in each frame for compiling programs that can wait.</summary>
    private static readonly TimeSpan CompileBudget = TimeSpan.FromMilliseconds(4);

    private readonly GlPrograms _programs;
    private readonly bool _compilesInParallel;
    private long _lastLook;
    /// <summary>
    /// Time that HasProgram has spent since the frame began.
    /// </summary>
    private TimeSpan _buildTime;

    /// <summary>Whether edited shader files are recompiled while the game runs. For development.</summary>
    public bool EnableHotReload { get; init; }

    public override void WritePrograms(string folder) => _programs.Write(folder);

    internal override ShaderProgram Program(Shader shader, int pass, ulong switches) => _programs.Get(shader, pass, switches);

    internal override void PrecompileVariants(Material material)
    {
        for (int pass = 0; pass < material.Shader.Passes.Count; pass++)
            _programs.Begin(material.Shader, pass, material.Shader.KeywordMaskFor(material, isSkinned: false));
    }

    internal override void PrecompileVariant(Material material, bool isSkinned, PassTag tag, string keyword = "")
    {
        Shader shader = material.Shader;
        // A shader without a pass for this tag gives a negative index, and nothing is started.
        if (shader.PassFor(tag) is >= 0 and var pass)
            _programs.Begin(shader, pass, shader.KeywordMaskFor(material, isSkinned) | shader.KeywordBit(keyword));
    }

    internal override bool AreVariantsReady(Material material)
    {
        for (int pass = 0; pass < material.Shader.Passes.Count; pass++)
        {
            ulong switches = material.Shader.KeywordMaskFor(material, isSkinned: false);
            // Stops at the first unfinished pass, so later passes are started here only once the
            // earlier ones are built, unless PrecompileVariants has started them.
            if (!_programs.Begin(material.Shader, pass, switches).IsBuilt(_compilesInParallel))
                return false;
            _programs.Get(material.Shader, pass, switches);
        }

        return true;
    }

    internal override bool HasProgram(Shader shader, int pass, ulong switches)
    {
        // Checked before the work, so one program can exceed the budget: after 3.9 ms another is
        // still tried, and after 4.1 ms the answer is false until the next frame, even for a
        // program that is built.
        if (_buildTime > CompileBudget)
            return false;

        long start = Stopwatch.GetTimestamp();
        bool isBuilt = _programs.Begin(shader, pass, switches).IsBuilt(_compilesInParallel);
        if (isBuilt)
            _programs.Get(shader, pass, switches);
        _buildTime += Stopwatch.GetElapsedTime(start);
        return isBuilt;
    }

    internal void TakeShaderEdits()
    {
        if (!EnableHotReload || Stopwatch.GetElapsedTime(_lastLook) < EditInterval)
            return;

        _lastLook = Stopwatch.GetTimestamp();
        _programs.ReloadEdited();
    }
}
