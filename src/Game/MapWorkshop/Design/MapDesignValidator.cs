using WorkshopNetwork.Lobby;

namespace Vantrel.Core;

/// <summary>Checks whether a design can be a map.</summary>
public static class MapDesignValidator
{
    /// <summary>Limits for cells: each terrain must have fewer than the first, and all terrains together at most the second.</summary>
    private const int MaxCellsPerTerrain = 65_536, MaxCells = 64 * MaxCellsPerTerrain;

    /// <summary>The design's error in a few words; null if it is valid.</summary>
    public static string? FindFault(DIYMapUserDefined design)
    {
        if (FindExceededLimit(design.rules.Count, cells: 0) is { } excess)
            return excess;
        if (design.extraInfos.Count > DesignLimits.MapItems || design.folders.Count > DesignLimits.MapItems)
            return $"it names {design.extraInfos.Count} items and has {design.folders.Count} folders, and {DesignLimits.MapItems} are the most";
        if (!DesignValidator.AreNames([design.guid, design.definedName, .. design.rules.SelectMany(static rule => (string[])[rule.ruleGuid, rule.itemGuid]), .. design.extraInfos.SelectMany(static info => (string[])[info.itemGuid, info.itemName, info.jsonType]), .. design.folders.Select(static folder => folder.folderName)]))
            return "it has a text that is too long";
        if (design.rules.GroupBy(static rule => rule.ruleGuid).FirstOrDefault(static group => group.Key.Length > 0 && group.Count() > 1) is { } twice)
            return $"it has the item {twice.Key} twice";
        if (!Plausible.IsPosition(0, design.sceneInfo.oceanHeight, 0))
            return "its sea has no height";

        long cells = 0;
        foreach (DIYMapUserDefined.Rule rule in design.rules)
        {
            if (DIYMapDataManager.Instance.GetData(rule.itemGuid) is not { } definition)
                continue;

            DIYMapItemComponentJson record = definition.CreateJson();
            if (FindFault(record, rule.itemJson) is { } fault)
                return $"{definition.GetDisplayName()} ({rule.ruleGuid}): {fault}";
            cells += CellsOf(record);
        }

        return FindExceededLimit(design.rules.Count, cells);
    }

    /// <summary>The message to the player if a map has too many items or cells; null if it has not.</summary>
    /// <param name="items">Number of items of all types.</param>
    /// <param name="cells">Cells of all terrains.</param>
    public static string? FindExceededLimit(int items, long cells) => items > DesignLimits.MapItems ? LocalizationManager.Format("TooManyMapItems", DesignLimits.MapItems)
        : cells > MaxCells ? LocalizationManager.Get("TooMuchGround")
        : null;

    /// <summary>Number of cells of a terrain; 0 for other items.</summary>
    public static long CellsOf(DIYMapItemComponentJson record)
    {
        if (record is not DIYMapTerrainItemComponentJson ground)
            return 0;

        (float x, float z) = SidesOf(ground);
        return (long)x * (long)z;
    }

    /// <summary>The error in an item's values; null if they are valid.</summary>
    public static string? FindFault(DIYMapItemComponentJson record)
    {
        if (!IsWithinBounds(record.position) || !IsWithinBounds(record.eulerAngles) || !IsWithinBounds(record.localScale))
            return "it has no place";
        if (record is not DIYMapTerrainItemComponentJson ground)
            return null;

        (float x, float z) = SidesOf(ground);
        if (!(x >= 1 && z >= 1 && (int)x * (long)(int)z < MaxCellsPerTerrain))
            return $"a ground of {x:0} x {z:0} cells cannot be made";
        return ground.heightArray.Count > 0 && ground.heightArray.Count != ((int)x + 1) * ((int)z + 1) ? "its heights do not fit its size" : null;
    }

    private static string? FindFault(DIYMapItemComponentJson record, string json)
    {
        try
        {
            record.Fill(json);
            return FindFault(record);
        }
        catch (BadDataException e)
        {
            return e.Message;
        }
    }

    /// <summary>Lengths of a terrain's sides in cells: those of the saved grid, or those that the player has entered if there is none.</summary>
    private static (float X, float Z) SidesOf(DIYMapTerrainItemComponentJson ground) => ground.heightArray.Count > 0
        ? (ground.serializedDensitiy * ground.serializedWidthX, ground.serializedDensitiy * ground.serializedWidthZ)
        : (ground.density * ground.widthX, ground.density * ground.widthZ);

    private static bool IsWithinBounds(SerializeVector3 v) => Plausible.IsPosition(v.x, v.y, v.z);
}
