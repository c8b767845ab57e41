using Vantrel.ContentBuilder;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Assets;

/// <summary>Thirty mods with equal and odd names are installed, updated and removed in many ways.</summary>
public sealed class ManyPackagesTests : IDisposable
{
    private const int Count = 30;

    private static readonly string[] Names = ["Arena", "arena", "ARENA (1)", "Null", "~", "100%", "Fünf Türme", "a b.c", "日本"];

    private readonly OwnHome _home = new();

    /// <summary>The expected packages, each with its version.</summary>
    private readonly SortedDictionary<int, int> _expected = [];

    static ManyPackagesTests() => TypeNames.AddAll(typeof(GameStart).Assembly);

    public void Dispose() => _home.Dispose();

    [Fact]
    public async Task All_lists_show_exactly_the_newest_of_what_is_there()
    {
        foreach (int i in Enumerable.Range(0, Count / 2))
            Bring(i, version: 1);
        using (HeadlessGame game = OwnHome.Start())
        {
            CheckLists(game);
            foreach (int i in Enumerable.Range(Count / 2, Count / 2))
                await InstallAsync(game, i, version: 1);
            CheckLists(game);

            foreach (int i in _expected.Keys.ToArray())
                await InstallAsync(game, i, version: i % 4);
            CheckLists(game);

            // Remove no mod that was installed as a folder: it has a second folder, which would count now.
            int[] unwanted = [.. _expected.Keys.Where(static i => i % 7 == 0 && i % 3 > 0)];
            await game.RunUntilCompleted(ModRemoval.DeletePackagesAsync(AssetSys.GetResolvedViews().Where(package => unwanted.Any(i => package.Metadata.guid == GuidOf(i)))));
            foreach (int i in unwanted)
                _expected.Remove(i);
            CheckLists(game);
        }

        foreach (int i in Enumerable.Range(0, Count).Where(static i => i % 7 != 1))
            Bring(i, version: i % 5);
        foreach (DirectoryInfo folder in _home.Mods.GetDirectories().Where(static folder => File.Exists(Path.Combine(folder.FullName, ModPackageInfo.FileName))))
        {
            int number = int.Parse(PackageFiles.ReadMetadata(folder.FullName)!.guid.Split(' ')[1]);
            if (number % 7 != 1)
                continue;

            folder.Delete(recursive: true);
            _expected.Remove(number);

            // The mod's archive of version 0 arrived after version 1, and has waited for the removal.
            if (number % 3 > 0 && number % 4 == 0)
                _expected[number] = 0;
        }

        for (int start = 0; start < 2; start++)
        {
            using HeadlessGame game = OwnHome.Start();
            CheckLists(game);
        }
    }

    private static string GuidOf(int number) => $"test {number}";

    /// <summary>Each kind of content is removed in its own way. Maps are loose files, which all have the same name.</summary>
    private static (string Name, byte[] Content)[] FilesOf(int number, int version)
    {
        string guid = GuidOf(number);
        ModPackageInfo info = TestPackages.Info(guid);
        (info.modName, info.modVersion) = ("Arena", version);
        return
        [
            (ModPackageInfo.FileName, RecordJson.WriteBytes(info)),
            (number % 5) switch
            {
                0 => ($"{number}.diyassemble", RecordBundle.Pack(new DIYDataBuildAssemble { Name = "parts", buildMap = [new DIYItemData { Name = "part", itemGUID = guid }] })),
                1 => ($"{number}.diymapassemble", RecordBundle.Pack(new DIYMapDataBuildAssemble { Name = "items", buildMap = [new DIYMapPropData { Name = "item", itemGUID = guid }] })),
                2 => ($"{number}.vcd", RecordBundle.Pack(new VrmCharacterData { Name = "person", guid = guid, height = version })),
                3 => ($"{number}.interiordata", RecordBundle.Pack(new VehicleInteriorData { Name = "interior", guid = guid })),
                _ => ("Arena.usermap", RecordJson.WriteBytes(new UserMapPackage { userDefine = new DIYMapUserDefined { guid = guid, definedName = "Arena" } }))
            }
        ];
    }

    /// <summary>The version of the content if it is in the game's list of its kind; otherwise null.</summary>
    private static int? Shown(int number, int installed)
    {
        string guid = GuidOf(number);
        return (number % 5) switch
        {
            0 => DIYDataManager.Instance.GetData(guid)?.GetLoadedBundleInfo()?.version,
            1 => DIYMapDataManager.Instance.GetData(guid)?.GetLoadedBundleInfo()?.version,
            2 => CharacterManager.Instance.TryGetCharacter(guid, out BaseCharacterData? person) ? (int)person.height : null,
            3 => VehicleInteriorManager.Instance.HasInterior(guid) ? installed : null,
            _ => MapDataManager.Instance.GetMapList().Select(static map => map.GetLoadedBundleInfo()).SingleOrDefault(package => package?.guid == guid)?.version
        };
    }

    private void CheckLists(HeadlessGame game)
    {
        Dictionary<string, int> installed = AssetSys.GetResolvedViews().Where(static package => package.Origin.CanRemove).ToDictionary(static package => package.Metadata.guid, static package => package.Metadata.modVersion);
        Assert.Equal(_expected.Count, installed.Count);
        Assert.All(Enumerable.Range(0, Count), i =>
        {
            int? expected = _expected.TryGetValue(i, out int version) ? version : null;
            Assert.Equal((i, expected, expected), (i, installed.TryGetValue(GuidOf(i), out int there) ? there : null, Shown(i, there)));
        });

        // Two folders of one version cause a message.
        Assert.All(game.Errors, static error => Assert.Contains("Has the same GUID as", error));
    }

    /// <summary>Installs a mod like a player: as a folder among the others, or as an archive of either kind in the folder for archives.</summary>
    private FileInfo? Bring(int number, int version)
    {
        _expected[number] = Math.Max(version, _expected.GetValueOrDefault(number));
        string name = Names[number % Names.Length];
        (string Name, byte[] Content)[] files = FilesOf(number, version);
        if (number % 3 > 0)
        {
            // Many archives have the same name, so each mod has a folder of its own.
            _home.Installs.CreateSubdirectory($"{number}");
            return _home.Drop($"{number}/{name}{(number % 3 == 1 ? ".modpack" : ".zip")}", OwnHome.Zip(files));
        }

        string folder = Path.Combine(_home.Mods.FullName, $"Universal_{name}".Replace("(", ""));
        while (Path.Exists(folder))
            folder += "'";
        Directory.CreateDirectory(folder);
        foreach ((string file, byte[] content) in files)
            File.WriteAllBytes(Path.Combine(folder, file), content);
        return null;
    }

    private async Task InstallAsync(HeadlessGame game, int number, int version)
    {
        if (Bring(number, version) is { } archive)
            await game.RunUntilCompleted(AssetBundleManager.InstallPackageArchiveAsync(_home.Mods, archive, "", "installed"));
        else
            await game.RunUntilCompleted(AssetSys.RescanAsync());
    }
}
