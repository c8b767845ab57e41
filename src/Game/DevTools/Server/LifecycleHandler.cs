/*
 * Prints the recorded events of entities and switches the recording on or off. Handle lets
 * LifecycleRecorder fill an array of the requested size and formats the filled part. HandleToggle
 * flips LifecycleRecorder.Enabled, the flag that the header of Handle's reply shows.
 */
using System.Text;

namespace Vantrel.Core.DebugServer;

/// <summary>Routes for the timeline of entities and components.</summary>
public static class LifecycleHandler
{
    private const int DefaultCount = 100, MaxEntries = 500;

    public static void Handle(DebugRequest request)
    {
        // A missing count gives 100, but one that is no number becomes 0 and is then raised to 1.
        // A count of 9999 is lowered to 500.
        int count = Math.Clamp(request.Query["count"] is { } text ? RequestValueParser.Int(text) ?? 0 : DefaultCount, 1, MaxEntries);
        // An id that is missing or no number gives null instead of an error, and so does an
        // unknown event name below.
        long? entity = long.TryParse(request.Query["entity"], out long id) ? id : null;
        var entries = new LifecycleEntry[count];
        int found = LifecycleRecorder.GetEntries(entries, entity, RequestValueParser.Enum<LifecycleEvent>(request.Query["event"]));

        var reply = new StringBuilder();
        reply.AppendLine($"Lifecycle timeline ({found} entries, recording={LifecycleRecorder.Enabled}, buffer={LifecycleRecorder.Count}):");
        // The array may be longer than the result, so the empty entries after the first found ones
        // are cut off.
        foreach (LifecycleEntry entry in entries.AsSpan(0, found))
        {
            string component = entry.ComponentType is null ? "" : $" {entry.ComponentType}";
            reply.AppendLine($"  [{entry.Timestamp:F3}s] Entity#{entry.EntityId} \"{entry.EntityName}\"{component} → {entry.Event}");
        }

        if (found == 0)
            reply.AppendLine("  (no entries — is recording enabled? use /lifecycle_toggle to start)");
        DebugHttpHelper.SendText(request, reply.ToString());
    }

    public static void HandleToggle(DebugRequest request)
    {
        LifecycleRecorder.Enabled = !LifecycleRecorder.Enabled;
        DebugHttpHelper.SendText(request, $"Lifecycle recording: {(LifecycleRecorder.Enabled ? "ON" : "OFF")}");
    }
}
