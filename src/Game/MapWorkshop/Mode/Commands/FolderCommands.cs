/*
 * Changes a map's folders and their member lists as steps that can be undone. These commands
 * ignore isReDo and make their change in OnExecute, on the first run as on a redo. What an undo
 * needs is recorded just before the change, except the old name, which a rename reads when it is
 * constructed.
 */
namespace Vantrel.Core.GameMode.MapDIY;

public sealed class MapDIYAddToFolderCommand(DIYMapFolder folder, string ruleGuid) : MapDIYBaseCommand
{
    private bool _hasAdded;

    public override void OnExecute(MapDIYGameMode gameMode, bool isReDo)
    {
        // Undo removes the guid only if this run added it, so an item that was a member before
        // stays one.
        _hasAdded = !folder.memberRuleGuids.Contains(ruleGuid);
        if (_hasAdded)
            folder.memberRuleGuids.Add(ruleGuid);
    }

    public override void OnRollExecute(MapDIYGameMode gameMode)
    {
        if (_hasAdded)
            folder.memberRuleGuids.Remove(ruleGuid);
    }
}

public sealed class MapDIYRemoveFromFolderCommand(DIYMapFolder folder, string ruleGuid) : MapDIYBaseCommand
{
    private int _savedIndex;

    public override void OnExecute(MapDIYGameMode gameMode, bool isReDo)
    {
        _savedIndex = folder.memberRuleGuids.IndexOf(ruleGuid);
        folder.memberRuleGuids.Remove(ruleGuid);
    }

    public override void OnRollExecute(MapDIYGameMode gameMode)
    {
        // A guid that was not in the folder has index -1 and is not inserted. The limit covers a
        // list that has become shorter: index 3 in a list of 2 becomes 2, its end.
        if (_savedIndex >= 0)
            folder.memberRuleGuids.Insert(Math.Min(_savedIndex, folder.memberRuleGuids.Count), ruleGuid);
    }
}

public sealed class MapDIYCreateFolderCommand(string folderName) : MapDIYBaseCommand
{
    /// <summary>
    /// Made once, so a redo adds the same object again and later commands that hold it still refer
    /// to the right folder.
    /// </summary>
    public DIYMapFolder CreatedFolder { get; } = new(folderName);

    public override void OnExecute(MapDIYGameMode gameMode, bool isReDo) => gameMode.AddFolder(CreatedFolder);
    public override void OnRollExecute(MapDIYGameMode gameMode) => gameMode.RemoveFolder(CreatedFolder.folderGuid);
}

/// <summary>Deletes a folder. Its items stay on the map.</summary>
public sealed class MapDIYDeleteFolderCommand(DIYMapFolder folder) : MapDIYBaseCommand
{
    private int _savedIndex;

    public override void OnExecute(MapDIYGameMode gameMode, bool isReDo)
    {
        _savedIndex = gameMode.Folders.ToList().IndexOf(folder);
        gameMode.RemoveFolder(folder.folderGuid);
    }

    public override void OnRollExecute(MapDIYGameMode gameMode) => gameMode.InsertFolder(_savedIndex, folder);
}

public sealed class MapDIYRenameFolderCommand(DIYMapFolder folder, string newName) : MapDIYBaseCommand
{
    private readonly string _oldName = folder.folderName;

    public override void OnExecute(MapDIYGameMode gameMode, bool isReDo) => folder.folderName = newName;
    public override void OnRollExecute(MapDIYGameMode gameMode) => folder.folderName = _oldName;
}
