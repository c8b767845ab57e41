using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

/// <summary>Writes messages of the driver to the log, each once for the pass that was being drawn.</summary>
internal sealed unsafe class GlDebugOutput
{
    private readonly HashSet<string> _told = [];

    // The driver keeps only the address of the delegate, so this field keeps the delegate itself.
    private readonly DebugProc _callback;

    public GlDebugOutput(GL gl)
    {
        _callback = Receive;
        gl.Enable(EnableCap.DebugOutput);
        gl.Enable(EnableCap.DebugOutputSynchronous);
        gl.DebugMessageCallback(_callback, null);
    }

    /// <summary>The pass that is being drawn; empty between passes.</summary>
    public string Scope { get; set; } = "";

    private void Receive(GLEnum source, GLEnum type, int id, GLEnum severity, int length, nint message, nint _)
    {
        // Skip shader errors, which are logged with file and line when a program is built, and groups, which are our own marks for frame
        // debuggers.
        if (severity == GLEnum.DebugSeverityNotification || source is GLEnum.DebugSourceShaderCompiler or GLEnum.DebugSourceApplication)
            return;

        string text = Marshal.PtrToStringUTF8(message, length);
        if (!_told.Add(Scope + text))
            return;

        string where = Scope.Length > 0 ? $" in '{Scope}'" : "";
        if (type == GLEnum.DebugTypeError)
            EngineLog.Error($"OpenGL{where}: {text}");
        else
            EngineLog.Warning($"OpenGL{where}: {text}");
    }
}
