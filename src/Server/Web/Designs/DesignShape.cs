/*
 * Turns the bytes of a design into its GUID, name and description, and throws if the design breaks
 * a rule. Read picks one of three readers by form and kind, and each returns the texts with a flat
 * list of parts, so the checks after it need not know the format. CheckParts then looks at the
 * GUIDs of the parts and, for vehicles, at how they hang together. A BadDataException means a
 * faulty design, a LimitException one with too many parts.
 */
using System.Collections.ObjectModel;
using System.Text.Json;
using Network.Lobby;
using WorkshopNetwork.Lobby;

namespace Vantrel.Server;

/// <summary>
/// What the server must know of a design to list it, and the faults that it finds without knowing any parts. Games check more, since
/// designs also reach them in other ways.
/// </summary>
public sealed record DesignShape(string Guid, string Name, string Description)
{
    private const int LongestName = 100, LongestDescription = 2000;

    /// <summary>More than a design of that many parts takes in memory, its texts aside.</summary>
    private const int MostMemory = 16 << 20;

    /// <summary>
    /// An empty ParentGuid means that the part hangs on no other. Map items always have an empty
    /// one.
    /// </summary>
    private readonly record struct Part(string Guid, string ItemGuid, string ParentGuid);

    /// <summary>Throws <see cref="BadDataException"/> for a design that no game could open.</summary>
    public static DesignShape Read(byte[] content, DesignForm form, EUgcType kind)
    {
        (DesignShape shape, List<Part> parts) = form == DesignForm.Json ? ReadJson(content) : kind == EUgcType.EUgcTypeMap ? ReadMap(content) : ReadVehicle(content);
        // Names have 1 to 100 characters. A name that is too long is refused, while a description
        // is cut to its first 2000 characters at the end.
        if (shape.Name.Length is 0 or > LongestName || shape.Name.Any(char.IsControl))
            throw new BadDataException("it has no name, or too long a one");
        if (parts.Count == 0)
            throw new BadDataException("it has no parts");
        // The JSON reader stops at the limit for maps whatever the kind, so the limit for vehicles
        // is enforced only here.
        if (parts.Count > (kind == EUgcType.EUgcTypeMap ? DesignLimits.MapItems : DesignLimits.VehicleParts))
            throw new LimitException($"it has {parts.Count} parts");
        // A design without a GUID is accepted.
        if (shape.Guid.Length > 0 && !PortableName.IsValid(shape.Guid))
            throw new BadDataException("its GUID is none");

        CheckParts(parts, isTree: kind == EUgcType.EUgcTypeVehicle);
        return shape with { Description = shape.Description.Length <= LongestDescription ? shape.Description : shape.Description[..LongestDescription] };
    }

    private static void CheckParts(List<Part> parts, bool isTree)
    {
        // Filled completely before any way is walked, because a part may come before its parent in
        // the list.
        var parents = new Dictionary<string, string>();
        foreach (Part part in parts)
        {
            if (part.Guid.Length == 0 || part.ItemGuid.Length == 0)
                throw new BadDataException("a part has no GUID");
            if (!parents.TryAdd(part.Guid, part.ParentGuid))
                throw new BadDataException($"two parts have the GUID {part.Guid}");
        }

        if (!isTree)
            return;

        // Each part's way to the ground is walked once.
        var grounded = new HashSet<string> { "" };
        foreach (string start in parents.Keys)
        {
            var way = new HashSet<string>();
            // Follows the parents until it meets the empty GUID or a part already known to reach
            // it. If A hangs on B and B on nothing, the walk from A passes A and B, and the one
            // from B ends at once. If B hangs on A instead, A turns up a second time and is
            // refused.
            for (string at = start; !grounded.Contains(at); at = parents[at])
            {
                // Must come before the loop steps to parents[at], which would throw a
                // KeyNotFoundException for a missing parent.
                if (!parents.ContainsKey(at))
                    throw new BadDataException($"a part hangs on {at}, which is not there");
                if (!way.Add(at))
                    throw new BadDataException($"the part {at} hangs on itself");
            }

            // Added only once the walk has arrived. Added on the way, the parts of a ring would
            // count as grounded and end the loop.
            grounded.UnionWith(way);
        }
    }

    private static (DesignShape, List<Part>) ReadJson(byte[] content)
    {
        try
        {
            // Also refuses the JSON literal null, which deserializes to no object. Missing texts
            // become empty strings, which the checks in Read and CheckParts then judge.
            if (JsonSerializer.Deserialize<JsonDesign>(content, JsonSerializerOptions.Web) is not { Rules: { } rules } design)
                throw new BadDataException("it is no design: it has no parts");
            return (new DesignShape(design.Guid ?? "", design.DefinedName ?? "", design.Description ?? ""),
                [.. rules.Select(static rule => new Part(rule.RuleGuid ?? "", rule.ItemGuid ?? "", rule.ParentRuleGuid ?? ""))]);
        }
        catch (JsonException e)
        {
            throw new BadDataException($"it is no design: {e.Message}", e);
        }
    }

    private sealed record JsonDesign(string? Guid, string? DefinedName, string? Description, JsonParts? Rules);

    private sealed record JsonPart(string? RuleGuid, string? ItemGuid, string? ParentRuleGuid);

    /// <summary>Stops the reader at the first part too many.</summary>
    private sealed class JsonParts : Collection<JsonPart>
    {
        /// <summary>
        /// Runs for each part as it is added. The index is the number of parts before it, so with a
        /// limit of N the part at index N is the first too many.
        /// </summary>
        protected override void InsertItem(int index, JsonPart part)
        {
            if (part is null)
                throw new BadDataException("a part is missing");
            if (index >= DesignLimits.MapItems)
                throw new LimitException($"it has more than {DesignLimits.MapItems} parts");
            base.InsertItem(index, part);
        }
    }

    private static (DesignShape, List<Part>) ReadVehicle(byte[] content)
    {
        // Record formats have no collection that stops early, so the memory limit bounds the
        // reading and Read counts the parts afterwards.
        RoomUserDefined design = Wire.Read<RoomUserDefined>(content, MostMemory);
        return (new DesignShape(design.Guid, design.DefinedName, design.Description), design.Rules.ConvertAll(static rule => new Part(rule.RuleGuid, rule.ItemGuid, rule.ParentRuleGuid)));
    }

    private static (DesignShape, List<Part>) ReadMap(byte[] content)
    {
        RoomMapUserDefined design = Wire.Read<RoomMapUserDefined>(content, MostMemory);
        // Map items are not checked as a tree, so no parent is passed on.
        return (new DesignShape(design.Guid, design.DefinedName, design.Description), design.Rules.ConvertAll(static rule => new Part(rule.RuleGuid, rule.ItemGuid, "")));
    }
}
