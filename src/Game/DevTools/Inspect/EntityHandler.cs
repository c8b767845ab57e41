/*
 * Answers debug requests with plain text about live game objects. The world overview lists
 * entities with their ids; such an id then starts a path for the inspect route, which resolves a
 * root, follows the remaining segments one by one and formats the value it ends at.
 */
using System.Text;

namespace Vantrel.Core.DebugServer;

/// <summary>Routes for inspecting objects of the running game.</summary>
public static class EntityHandler
{
    private const string Usage =
        """
        Usage:
          entity/{id}[/{comp}][/{field}...]
          {TypeName}[/{field}...]  (any class with static Instance)
        """;

    public static void HandleWorldOverview(DebugRequest request)
    {
        if (GameWorldRunner.World is not { } world)
        {
            DebugHttpHelper.SendText(request, "GameWorld is null (not in play mode or not initialized)");
            return;
        }

        var reply = new StringBuilder();
        foreach (GameEntity entity in world.Entities.Values)
        {
            string root = entity.Root is null ? "(no root)" : $"\"{entity.Root.Object.Name}\"";
            reply.AppendLine($"Entity#{entity.Id} [{entity.State}] {root} — {entity.Components.Count} components");
        }

        DebugHttpHelper.SendText(request, reply.ToString());
    }

    public static void HandleInspect(DebugRequest request) => DebugHttpHelper.SendText(request, Inspect(InspectPathResolver.Split(request.Query["path"])));

    private static string Inspect(string[] segments)
    {
        if (segments.Length == 0)
            return Usage;

        (object? root, string? error) = InspectPathResolver.ResolveRoot(segments, out int fieldStart);
        // Exactly one of root and error is set, which is why the error can be returned without a
        // check.
        if (root is null)
            return error!;

        var current = new ResolvedValue(root);
        // fieldStart skips the segments that named the root. For entity/7/0/speed it is 3, so only
        // speed is followed; for entity/7 nothing is left and the entity itself is shown.
        foreach (string segment in segments.AsSpan(fieldStart))
        {
            // A member that holds null still counts as found and prints as null if it is the last
            // segment. One more segment after it ends here, with a message naming the declared
            // type.
            if (InspectPathResolver.ResolveField(current.Value, segment) is not { } step)
                return InspectPathResolver.NotFound(segment, current.Type);
            current = step;
        }

        return InspectFormatter.FormatResult(current.Value, current.Type);
    }
}
