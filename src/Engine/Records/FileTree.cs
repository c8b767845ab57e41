using System.IO.Enumeration;

namespace Vantrel.Engine;

/// <summary>Lists files in the player's own folders, which may hold anything.</summary>
public static class FileTree
{
    /// <summary>
    /// All files below a folder that match a pattern. Links are skipped: one that leads upwards would never end, and others can lead out of
    /// the folder.
    /// </summary>
    public static IEnumerable<FileInfo> Below(DirectoryInfo folder, string pattern = "*") =>
        new FileSystemEnumerable<FileInfo>(folder.FullName, static (ref entry) => (FileInfo)entry.ToFileSystemInfo(),
            new EnumerationOptions { RecurseSubdirectories = true, AttributesToSkip = 0 })
        {
            ShouldIncludePredicate = (ref entry) =>
                !entry.IsDirectory && FileSystemName.MatchesSimpleExpression(pattern, entry.FileName, ignoreCase: OperatingSystem.IsWindows()) && !IsLink(ref entry),
            ShouldRecursePredicate = static (ref entry) => !IsLink(ref entry)
        };

    /// <summary>Whether an entry is a link. Files that a cloud service synchronises carry the same attribute.</summary>
    private static bool IsLink(ref FileSystemEntry entry) => (entry.Attributes & FileAttributes.ReparsePoint) != 0 && entry.ToFileSystemInfo().LinkTarget is not null;
}
