/*
 * Offers one agent tool that captures the game view, after fitting the requested size to the limit
 * of ScreenshotCapture.
 */
using Vantrel.Core.DebugServer;

namespace Vantrel.Core.Agent;

/// <summary>Lets an agent capture the game view as JPEG. Larger sizes are scaled down to <see cref="ScreenshotCapture.MaxLongEdge"/>.</summary>
public static class ScreenshotToolSet
{
    private const int TimeoutMs = 15000, MinEdge = 64;

    public static IAgentTool[] Create() =>
    [
        AgentTools.Bind("screenshot", "capture the game view as JPEG", AgentTools.Schema("width integer, height integer, hideUi boolean"), AgentToolContext.Common, TimeoutMs, CaptureAsync)
    ];

    public static Task<AgentToolResult> CaptureAsync(AgentToolCall call, CancellationToken cancellation)
    {
        int width = call.GetInt("width", ScreenshotCapture.DefaultWidth), height = call.GetInt("height", ScreenshotCapture.DefaultHeight);
        int longest = Math.Max(width, height);
        // Both edges shrink by the same factor, so a request twice as wide as the limit is halved
        // in both directions. Very narrow views lose their proportions, since no scaled edge goes
        // below 64. Sizes within the limit skip this block, minimum included.
        if (longest > ScreenshotCapture.MaxLongEdge)
        {
            // The cast prevents an integer division, which would give 0 here.
            float scale = (float)ScreenshotCapture.MaxLongEdge / longest;
            (width, height) = (Scale(width), Scale(height));

            int Scale(int edge) => Math.Max(MinEdge, (int)MathF.Round(edge * scale));
        }

        return ScreenshotCapture.CaptureAsync(width, height, call.GetBool("hideUi", false), cancellation);
    }
}
