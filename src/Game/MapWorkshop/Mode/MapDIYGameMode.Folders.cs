/*
 * Keeps the map's item folders, which refer to their members by ruleGuid and not by object. Moving
 * items in or out goes through ExecuteAsOne and so can be undone; the other methods change the
 * list directly and leave the undo history alone. Saving takes its folders from SnapshotFolders,
 * and loading hands them back through RestoreFolders.
 */
using Vantrel.Core.GameMode.MapDIY;

namespace Vantrel.Core.GameMode;

// Folders of the list of items.
public sealed partial class MapDIYGameMode
{
    private readonly List<DIYMapFolder> _folders = [];

    public IReadOnlyList<DIYMapFolder> Folders => _folders;

    public void AddFolder(DIYMapFolder folder) => _folders.Add(folder);

    /// <summary>Inserts the folder, or appends it if the index is out of range.</summary>
    public void InsertFolder(int index, DIYMapFolder folder) => _folders.Insert(index >= 0 && index <= _folders.Count ? index : _folders.Count, folder);

    public bool RemoveFolder(string folderGuid) => FindFolder(folderGuid) is { } folder && _folders.Remove(folder);
    public DIYMapFolder? FindFolder(string folderGuid) => _folders.Find(folder => folder.folderGuid == folderGuid);

    /// <summary>
    /// If several folders list the item, the first in list order wins.
    /// </summary>
    public DIYMapFolder? GetFolderForItem(string? ruleGuid) => string.IsNullOrEmpty(ruleGuid) ? null : _folders.Find(folder => folder.memberRuleGuids.Contains(ruleGuid));

    public void RemoveItemFromAllFolders(string ruleGuid) => _folders.ForEach(folder => folder.memberRuleGuids.Remove(ruleGuid));

    /// <summary>Moves items into a folder, or out of all folders if it is null. This is one undoable command.</summary>
    public void MoveToFolder(IEnumerable<DIYMapItemComponent> items, DIYMapFolder? target)
    {
        var commands = new List<MapDIYBaseCommand>();
        foreach (string ruleGuid in GuidsOf(items))
        {
            // AddRange runs this query at once, so membership is read before any command executes.
            // Moving an item from A to B gives a removal from A, then an addition to B.
            commands.AddRange(_folders.Where(folder => folder.memberRuleGuids.Contains(ruleGuid)).Select(folder => new MapDIYRemoveFromFolderCommand(folder, ruleGuid)));
            if (target is not null)
                commands.Add(new MapDIYAddToFolderCommand(target, ruleGuid));
        }

        ExecuteAsOne([.. commands]);
    }

    public void RemoveFromFolder(IEnumerable<DIYMapItemComponent> items, DIYMapFolder folder) =>
        ExecuteAsOne([.. GuidsOf(items).Select(ruleGuid => new MapDIYRemoveFromFolderCommand(folder, ruleGuid))]);

    public void ClearFolders() => _folders.Clear();

    public List<DIYMapFolder> SnapshotFolders() => _folders.ConvertAll(static folder => folder.DeepCopy());

    public void RestoreFolders(IEnumerable<DIYMapFolder>? folders)
    {
        // The argument must not be Folders itself, since the copies below are made only after this
        // clears the list.
        _folders.Clear();
        _folders.AddRange((folders ?? []).Select(static folder => folder.DeepCopy()));
    }

    /// <summary>
    /// Items without a ruleGuid are skipped, as a folder could not refer to them.
    /// </summary>
    private static IEnumerable<string> GuidsOf(IEnumerable<DIYMapItemComponent> items) => items.Select(static item => item.ruleGuid).Where(static guid => guid.Length > 0);
}
