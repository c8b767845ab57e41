using System.Collections.ObjectModel;
using System.Text.Json;
using Network.Lobby;
using WorkshopNetwork.Lobby;

namespace Vantrel.Server;

/// <summary>
/// Reads the data of a design that lists show, and finds the faults that can be recognised without knowing which parts exist. Games check more,
/// since designs also reach them in other ways.
/// </summary>
public sealed record DesignSummary(string Guid, string Name, string Description)
{
    /// <summary>Maximum length of a description in lists, which contain only its beginning.</summary>
    private const int MaxDescriptionLength = 2000;

    /// <summary>Memory limit for reading: more than a design with the most parts takes, its texts aside.</summary>
    private const int MaxMemory = 16 << 20;

    /// <summary>Reads a design. Throws <see cref="BadDataException"/> if it has a fault.</summary>
    public static DesignSummary Read(byte[] content, DesignForm form, EUgcType kind)
    {
        (DesignSummary shape, List<DesignPart> parts) = form == DesignForm.Json ? ReadJson(content) : kind == EUgcType.EUgcTypeMap ? ReadMap(content) : ReadVehicle(content);
        if (!MessageBounds.IsWithin(shape.Name, MessageBounds.DISPLAY_NAME) || MessageBounds.ClampName(shape.Name, MessageBounds.DISPLAY_NAME) is not { Length: > 0 } name)
            throw new BadDataException("it has no name, or one that is too long");
        if (!MessageBounds.IsWithin(shape.Description, DesignLimits.Description))
            throw new BadDataException("its description is too long");
        if (parts.Count == 0)
            throw new BadDataException("it has no parts");
        if (parts.Count > (kind == EUgcType.EUgcTypeMap ? DesignLimits.MapItems : DesignLimits.VehicleParts))
            throw new LimitException($"it has {parts.Count} parts");
        if (shape.Guid.Length > 0 && !PortableName.IsValid(shape.Guid))
            throw new BadDataException("its GUID is not valid");

        return DesignPart.FindFault(parts) is { } fault
            ? throw new BadDataException(fault)
            : shape with { Name = name, Description = MessageBounds.Clamp(shape.Description, MaxDescriptionLength) };
    }

    private static (DesignSummary, List<DesignPart>) ReadJson(byte[] content)
    {
        try
        {
            if (JsonSerializer.Deserialize<JsonDesign>(content, JsonSerializerOptions.Web) is not { Rules: { } rules } design)
                throw new BadDataException("it is not a design: it has no parts");
            return (new DesignSummary(design.Guid ?? "", design.DefinedName ?? "", design.Description ?? ""),
                [.. rules.Select(static rule => new DesignPart(rule.RuleGuid ?? "", rule.ItemGuid ?? "", rule.ParentRuleGuid ?? ""))]);
        }
        catch (JsonException e)
        {
            throw new BadDataException($"it is not a design: {e.Message}", e);
        }
    }

    private sealed record JsonDesign(string? Guid, string? DefinedName, string? Description, JsonParts? Rules);

    private sealed record JsonPart(string? RuleGuid, string? ItemGuid, string? ParentRuleGuid);

    /// <summary>Stops the deserializer if there are more parts than any design may have.</summary>
    private sealed class JsonParts : Collection<JsonPart>
    {
        protected override void InsertItem(int index, JsonPart part)
        {
            if (part is null)
                throw new BadDataException("a part is missing");
            if (index >= DesignLimits.MapItems)
                throw new LimitException($"it has more than {DesignLimits.MapItems} parts");
            base.InsertItem(index, part);
        }
    }

    private static (DesignSummary, List<DesignPart>) ReadVehicle(byte[] content)
    {
        RoomUserDefined design = Wire.Read<RoomUserDefined>(content, MaxMemory);
        return (new DesignSummary(design.Guid, design.DefinedName, design.Description),
            design.Rules.ConvertAll(static rule => new DesignPart(rule.RuleGuid, rule.ItemGuid, rule.ParentRuleGuid)));
    }

    private static (DesignSummary, List<DesignPart>) ReadMap(byte[] content)
    {
        RoomMapUserDefined design = Wire.Read<RoomMapUserDefined>(content, MaxMemory);
        return (new DesignSummary(design.Guid, design.DefinedName, design.Description), design.Rules.ConvertAll(static rule => new DesignPart(rule.RuleGuid, rule.ItemGuid, "")));
    }
}
