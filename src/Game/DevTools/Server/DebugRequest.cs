using System.Collections.Specialized;

namespace Vantrel.Core.DebugServer;

/// <summary>A complete request to the debug server, with a callback for the reply.</summary>
/// <param name="path">Without the leading slashes.</param>
/// <param name="query">Names are case-insensitive.</param>
/// <param name="body">Null if there is none.</param>
/// <param name="answer">Receives the status, the content type and the body. Returns at once.</param>
public sealed class DebugRequest(string path, NameValueCollection query, string? body, Action<int, string, byte[]> answer)
{
    public string Path => path;
    public NameValueCollection Query => query;
    public string? Body => body;

    public void Answer(int status, string contentType, byte[] content) => answer(status, contentType, content);
}
