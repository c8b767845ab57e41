using System.Text;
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
    private const int MostParts = 5000, LongestName = 100, LongestDescription = 2000;

    private readonly record struct Part(string Guid, string ItemGuid, string ParentGuid);

    /// <summary>Throws <see cref="BadDataException"/> for a design that no game could open.</summary>
    public static DesignShape Read(byte[] content, DesignForm form, EUgcType kind)
    {
        (DesignShape shape, List<Part> parts) = form == DesignForm.Json ? ReadJson(content) : kind == EUgcType.EUgcTypeMap ? ReadMap(content) : ReadVehicle(content);
        if (shape.Name.Length is 0 or > LongestName || shape.Name.Any(char.IsControl))
            throw new BadDataException("it has no name, or too long a one");
        if (parts.Count is 0 or > MostParts)
            throw new BadDataException($"it has {parts.Count} parts");
        if (shape.Guid.Length > 0 && !PortableName.IsValid(shape.Guid))
            throw new BadDataException("its GUID is none");

        CheckParts(parts, isTree: kind == EUgcType.EUgcTypeVehicle);
        return shape with { Description = shape.Description.Length <= LongestDescription ? shape.Description : shape.Description[..LongestDescription] };
    }

    private static void CheckParts(List<Part> parts, bool isTree)
    {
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
            for (string at = start; !grounded.Contains(at); at = parents[at])
            {
                if (!parents.ContainsKey(at))
                    throw new BadDataException($"a part hangs on {at}, which is not there");
                if (!way.Add(at))
                    throw new BadDataException($"the part {at} hangs on itself");
            }

            grounded.UnionWith(way);
        }
    }

    private static (DesignShape, List<Part>) ReadJson(byte[] content)
    {
        try
        {
            using JsonDocument document = JsonDocument.Parse(content);
            JsonElement root = document.RootElement;
            List<Part> parts = [.. root.GetProperty("rules").EnumerateArray().Select(static rule => new Part(Text(rule, "ruleGuid"), Text(rule, "itemGuid"), Text(rule, "parentRuleGuid")))];
            return (new DesignShape(Text(root, "guid"), Text(root, "definedName"), Text(root, "description")), parts);
        }
        catch (Exception e) when (e is JsonException or InvalidOperationException or KeyNotFoundException or DecoderFallbackException)
        {
            throw new BadDataException($"it is no design: {e.Message}", e);
        }
    }

    private static string Text(JsonElement record, string key) => record.TryGetProperty(key, out JsonElement value) && value.ValueKind != JsonValueKind.Null ? value.GetString()! : "";

    private static (DesignShape, List<Part>) ReadVehicle(byte[] content)
    {
        RoomUserDefined design = Wire.Read<RoomUserDefined>(content);
        return (new DesignShape(design.Guid, design.DefinedName, design.Description), design.Rules.ConvertAll(static rule => new Part(rule.RuleGuid, rule.ItemGuid, rule.ParentRuleGuid)));
    }

    private static (DesignShape, List<Part>) ReadMap(byte[] content)
    {
        RoomMapUserDefined design = Wire.Read<RoomMapUserDefined>(content);
        return (new DesignShape(design.Guid, design.DefinedName, design.Description), design.Rules.ConvertAll(static rule => new Part(rule.RuleGuid, rule.ItemGuid, "")));
    }
}
