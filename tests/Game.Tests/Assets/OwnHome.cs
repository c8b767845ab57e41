using System.IO.Compression;
using System.Text;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;

namespace Vantrel.Tests.Assets;

/// <summary>A home folder that outlasts the restarts of one test, and ways to put mods into it.</summary>
internal sealed class OwnHome : IDisposable
{
    public OwnHome() => GamePaths.Configure(["--home", TestHome.NewFolder()]);

    public DirectoryInfo Mods => ResourceConsts.GetModDir();
    public DirectoryInfo Installs => Mods.CreateSubdirectory(ResourceConsts.INSTALLS_DIR);

    public static byte[] Zip(params (string Name, byte[] Content)[] files)
    {
        var bytes = new MemoryStream();
        using (var archive = new ZipArchive(bytes, ZipArchiveMode.Create))
        {
            foreach ((string name, byte[] content) in files)
            {
                using Stream entry = archive.CreateEntry(name).Open();
                entry.Write(content);
            }
        }

        return bytes.ToArray();
    }

    /// <summary>An archive of a package whose files hold their own names.</summary>
    public static byte[] Modpack(ModPackageInfo info, params string[] files) =>
        Zip([(ModPackageInfo.FileName, RecordJson.WriteBytes(info)), .. files.Select(static name => (name, Encoding.UTF8.GetBytes(name)))]);

    /// <summary>The whole game, with all content registered.</summary>
    public static HeadlessGame Start(Edition? edition = null)
    {
        HeadlessGame game = HeadlessGame.Start(1, edition);
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 30);
        return game;
    }

    public FileInfo Drop(string name, byte[] archive)
    {
        var file = new FileInfo(Path.Combine(Installs.FullName, name));
        File.WriteAllBytes(file.FullName, archive);
        return file;
    }

    /// <summary>The paths of all files below a folder of the mod folder.</summary>
    public string[] FilesIn(string folder) =>
    [
        .. Directory.EnumerateFiles(Path.Combine(Mods.FullName, folder), "*", SearchOption.AllDirectories)
            .Select(path => Path.GetRelativePath(Path.Combine(Mods.FullName, folder), path).Replace('\\', '/')).Order(StringComparer.Ordinal)
    ];

    public void Dispose() => GamePaths.Configure(["--home", TestHome.Folder]);
}

internal static class GameWaits
{
    /// <summary>Runs the game until the task has ended, so that it can be awaited.</summary>
    public static T RunUntilCompleted<T>(this HeadlessGame game, T task) where T : Task
    {
        game.RunUntil(() => task.IsCompleted, atMostSeconds: 60);
        return task;
    }

    /// <summary>Runs the game until the task has ended, and gives its result.</summary>
    public static T ResultOf<T>(this HeadlessGame game, Task<T> task) => game.RunUntilCompleted(task).GetAwaiter().GetResult();
}
