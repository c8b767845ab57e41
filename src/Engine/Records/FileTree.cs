using System.IO.Enumeration;

namespace Vantrel.Engine;

/// <summary>Folders of the player's own, with whatever they have put there.</summary>
public static class FileTree
{
    /// <summary>
    /// All files below a folder that match a pattern. Links are passed over: one that leads upwards would never end, and another out of the folder.
    /// </summary>
    public static IEnumerable<FileInfo> Below(DirectoryInfo folder, string pattern = "*") =>
        new FileSystemEnumerable<FileInfo>(folder.FullName, static (ref entry) => (FileInfo)entry.ToFileSystemInfo(), new EnumerationOptions { RecurseSubdirectories = true, AttributesToSkip = 0 })
        {
            ShouldIncludePredicate = (ref entry) =>
                !entry.IsDirectory && FileSystemName.MatchesSimpleExpression(pattern, entry.FileName, ignoreCase: OperatingSystem.IsWindows()) && !IsLink(ref entry),
            ShouldRecursePredicate = static (ref entry) => !IsLink(ref entry)
        };

    /// <summary>Files that a cloud keeps in step carry the same attribute as links.</summary>
    private static bool IsLink(ref FileSystemEntry entry) => (entry.Attributes & FileAttributes.ReparsePoint) != 0 && entry.ToFileSystemInfo().LinkTarget is not null;
}
