/*
 * Encodes handlers' results as UTF-8 and passes them to DebugRequest.Answer with the fitting
 * content type. Plain text always goes out with status 200, even when it reports an error; only
 * JSON replies choose their status.
 */
using System.Text;

namespace Vantrel.Core.DebugServer;

/// <summary>Sends the debug server's replies.</summary>
public static class DebugHttpHelper
{
    public static void SendText(DebugRequest request, string text) => request.Answer(200, "text/plain; charset=utf-8", Encoding.UTF8.GetBytes(text));

    /// <param name="value">Serialized with its members' names.</param>
    public static void SendJson(DebugRequest request, int statusCode, object value) =>
        request.Answer(statusCode, "application/json; charset=utf-8", Encoding.UTF8.GetBytes(WebJson.Write(value)));

    public static string? ReadBody(DebugRequest request) => request.Body;

    /// <summary>
    /// Null is returned only for null.
    /// </summary>
    [return: System.Diagnostics.CodeAnalysis.NotNullIfNotNull(nameof(text))]
    public static string? Truncate(string? text, int maxLength) => GameMode.WorkshopFormat.Truncate(text, maxLength);
}
