using System.Collections.Specialized;

namespace Vantrel.Core.DebugServer;

/// <summary>One question to the debug server, read to its end, and the way back to whoever asked.</summary>
/// <param name="path">Without the leading slashes.</param>
/// <param name="query">Names are found whatever their case.</param>
/// <param name="body">Null if there was none.</param>
/// <param name="answer">Takes the status, the content type and the body. Returns at once.</param>
public sealed class DebugRequest(string path, NameValueCollection query, string? body, Action<int, string, byte[]> answer)
{
    public string Path => path;
    public NameValueCollection Query => query;
    public string? Body => body;

    public void Answer(int status, string contentType, byte[] content) => answer(status, contentType, content);
}
