using Vantrel.Core.DebugServer;

namespace Vantrel.Core.Agent;

/// <summary>Makes a tool a route of the debug server.</summary>
public static class AgentHttpAdapter
{
    public static void Run(DebugRequest request, string toolName) => RunAsync(request, toolName).Forget($"The tool {toolName}");

    /// <summary>Answers when the tool has ended. A picture is answered as Base64 alone.</summary>
    public static async Task RunAsync(DebugRequest request, string toolName)
    {
        string reply;
        try
        {
            AgentToolCall call = AgentToolCall.FromHttp(request);
            call.Name = toolName;
            AgentToolResult result = await AgentToolHost.Instance.ExecuteAsync(call, CancellationToken.None, enforceContext: false);
            reply = result is { Ok: true, ImageJpeg: { } jpeg } ? Convert.ToBase64String(jpeg) : result.ToPlainText();
        }
        catch (Exception e)
        {
            reply = $"ERROR: {e.Message}";
        }

        DebugHttpHelper.SendText(request, reply);
    }
}
