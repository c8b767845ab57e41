using Vantrel.Core.DebugServer;

namespace Vantrel.Core.Agent;

/// <summary>Exposes the agent tools as routes of the debug server.</summary>
public static class AgentHttpAdapter
{
    public static void Run(DebugRequest request, string toolName) => RunAsync(request, toolName).Forget($"The tool {toolName}");

    /// <summary>Runs a tool and sends its result. An image is sent as plain Base64.</summary>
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
