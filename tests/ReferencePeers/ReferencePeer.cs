using System.Diagnostics;
using System.Runtime.CompilerServices;
using Xunit;

namespace Vantrel.Tests;

/// <summary>A third-party implementation of a protocol, run by Node, as a reference for ours.</summary>
public sealed class ReferencePeer : IDisposable
{
    private readonly Process _process;

    private ReferencePeer(Process process) => _process = process;

    public TextReader Says => _process.StandardOutput;

    /// <summary>Skips the test if the packages of the script's folder are missing.</summary>
    /// <param name="script">Below this folder.</param>
    public static ReferencePeer Start(string script, params string[] arguments)
    {
        string path = Path.Combine(Folder(), script);
        Assert.SkipUnless(Directory.Exists(Path.Combine(Path.GetDirectoryName(path)!, "node_modules")), $"needs Node.js and 'npm install' in tests/ReferencePeers/{Path.GetDirectoryName(script)}");
        return new ReferencePeer(Process.Start(new ProcessStartInfo("node", [path, .. arguments]) { RedirectStandardInput = true, RedirectStandardOutput = true })!);
    }

    public void Dispose()
    {
        _process.StandardInput.Close();
        if (!_process.WaitForExit(TimeSpan.FromSeconds(5)))
            _process.Kill();
        _process.Dispose();
    }

    private static string Folder([CallerFilePath] string file = "") => Path.GetDirectoryName(file)!;
}
