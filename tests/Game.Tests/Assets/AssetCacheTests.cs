/*
 * Runs whole games without a display on a home folder that each test owns, and compares a start
 * that must read bundles with a later one that can use the asset cache. The constructor plants a
 * small mod in that folder. Start runs a game through its first scan and records which bundles
 * were read; Lists and Fight then turn the loaded content and a short battle into values that can
 * be compared. The starts share nothing but the files on disk, so one game is disposed before the
 * next begins.
 */
using System.Numerics;
using Vantrel.ContentBuilder;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Xunit;

namespace Vantrel.Tests.Assets;

/// <summary>Tests the asset cache in the whole game.</summary>
public sealed class AssetCacheTests : IDisposable
{
    /// <summary>
    /// Used in two directions: the first start must read at least one bundle of every ending here,
    /// and a cached start none. An ending that is missing here would go unchecked in both.
    /// </summary>
    private static readonly string[] CachedKinds = [".vehicleinfo", ".mapdata", ".pooldata", ".camo", ".crewvoice"];

    private readonly OwnHome _home = new();

    /// <summary>Entries of soldiers' weapons hold more than a stub does, so they are not cached.</summary>
    private static bool IsCached(string bundle) => CachedKinds.Any(bundle.EndsWith) && !bundle.StartsWith("weapon-");

    public AssetCacheTests()
    {
        TypeNames.AddAll(typeof(GameStart).Assembly);

        // Put the mod into one more folder, as some programs do when they unpack it.
        string mod = Path.GetDirectoryName(new TestPackages(_home.Mods).Add("Universal_paint/Universal_paint", TestPackages.Info("paint")).Files[0].GetReadPath())!;
        // The codec for camouflages does not store uvScale, so the value 3 can later come only
        // from the bundle. The winter season brings the record into Lists, and the space in the
        // file name tests how entries are named.
        File.WriteAllBytes(Path.Combine(mod, "mod camo.camo"), RecordBundle.Pack(new CamouflageData { Name = "Tiger stripes", season = MapData.Season.Winter, uvScale = new Vector2(3) }));
        File.WriteAllBytes(Path.Combine(mod, "mod.crewvoice"), RecordBundle.Pack(new CrewSndxVoiceData { Name = "whisper", voiceName = new LocalizedName("Whisper") }));
        // The bundle is called "A" here and is later asked for as "a", so the lookup has to ignore
        // case.
        File.WriteAllBytes(Path.Combine(mod, PackageFiles.ManifestBundle), RecordBundle.Pack(new AssetBundleManifest { Name = "manifest", bundles = [new() { n = "A", d = ["b"] }] }));
        // The mark has no content; its presence is all that the mod supplies.
        File.WriteAllBytes(Path.Combine(mod, PackageFiles.ManifestMark), []);
    }

    public void Dispose() => _home.Dispose();

    [Fact]
    public async Task The_second_start_opens_no_cached_bundle_and_plays_like_the_first()
    {
        (string Lists, List<Vector3> Battle) first;
        // The block ends the first game before its cache entries are examined and the second game
        // begins.
        using (HeadlessGame game = Start(out List<string> opened))
        {
            // Without this check the later claim that no cached bundle is opened would also hold
            // if the recording did not work.
            Assert.All(CachedKinds, kind => Assert.Contains(opened, name => name.EndsWith(kind)));
            first = (Lists(), Fight(game));
        }

        string[] entries = _home.FilesIn(ResourceConsts.ASSET_CACHE_DIR);
        // The comparison respects order, so it relies on FilesIn returning the entries grouped by
        // folder in this order.
        Assert.Equal(["BaseCrewVoiceData", "BundleManifestSnapshot", "CamouflageData", "MapData", "PoolResource", "VehicleInfo"], entries.Select(Path.GetDirectoryName).Distinct());
        // The space of "mod camo.camo" has become an underscore in the name of the entry.
        Assert.Single(entries, entry => entry.StartsWith("CamouflageData/00000000") && entry.EndsWith("_v1_mod_camo.camo.json"));
        DateTime manifestWritten = WrittenAt("BundleManifestSnapshot");

        using HeadlessGame second = Start(out List<string> openedAgain);
        Assert.DoesNotContain(openedAgain, IsCached);
        // The time was taken between the two starts, so an equal time shows that the second start
        // did not write the snapshot again.
        Assert.Equal(manifestWritten, WrittenAt("BundleManifestSnapshot"));
        Assert.Equal(["b"], AssetSys.Packages!.Resolved.Last().Graph.GetAllDependencies("a"));
        // The lists are compared before the fight, as in the first start, so both are taken at the
        // same point of the game.
        Assert.Equal(first.Lists, Lists());
        Assert.Equal(first.Battle, Fight(second));

        // Fields that a stub lacks are loaded from the bundle.
        Assert.NotNull(MapDataManager.Instance.currentMap!.miniMapData);
        Assert.Equal(new Vector2(3), (await second.RunUntilCompleted(CamouflageManager.Instance.GetCamoByName("Tiger stripes")!.AsyncLoadAsset()))!.uvScale);
        Assert.Empty(second.Errors);

        // Searches the entries of the first start and throws if the kind has more than one, so it
        // suits kinds with a single entry.
        DateTime WrittenAt(string kind) => File.GetLastWriteTimeUtc(PathOf(entries.Single(entry => entry.StartsWith(kind))));
    }

    /// <summary>
    /// With false, one entry is damaged and one is left without a bundle. With true, the mods and
    /// the cache within them move to a new home, where no entry can be verified. In both cases the
    /// next start must load from bundles and repair the cache, and the one after it must be quick
    /// again.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_changed_byte_or_the_cache_of_another_device_costs_one_slow_start(bool isOtherDevice)
    {
        string lists;
        using (Start(out _))
            lists = Lists();
        string[] entries = _home.FilesIn(ResourceConsts.ASSET_CACHE_DIR);
        if (isOtherDevice)
        {
            string mods = _home.Mods.FullName;
            GamePaths.Configure(["--home", TestHome.NewFolder()]);
            IOHelper.CopyFolder(mods, GamePaths.Mods, overwrite: false, dstFolderAsName: true);
        }
        else
        {
            string tiger = PathOf(entries.Single(entry => entry.Contains("tiger_e")));
            byte[] bytes = File.ReadAllBytes(tiger);
            // Flips the lowest bit of the last byte, so the length stays the same and the change
            // shows only in the verification.
            bytes[^1] ^= 1;
            File.WriteAllBytes(tiger, bytes);
            // This entry belongs to a bundle that does not exist. It is a copy of the damaged one,
            // yet the start below reports a single error, and the last comparison of entries shows
            // that it has been removed.
            File.Copy(tiger, PathOf("VehicleInfo/0000000000000001_v2_gone.vehicleinfo.pb"));
        }

        using (HeadlessGame slow = Start(out List<string> opened))
        {
            Assert.Contains("tiger_e.vehicleinfo", opened);
            // On another device every entry fails and is reported once; otherwise only the damaged
            // one of tiger_e is.
            Assert.Equal(isOtherDevice ? entries.Length : 1, slow.Errors.Count);
            Assert.All(slow.Errors, error => Assert.EndsWith("decode failed: HMAC verification failed", error));
            Assert.Equal(lists, Lists());
        }

        using HeadlessGame quick = Start(out List<string> openedAgain);
        Assert.DoesNotContain(openedAgain, IsCached);
        // The names are the same as before the damage, so entries were replaced in place and none
        // were left over.
        Assert.Equal(entries, _home.FilesIn(ResourceConsts.ASSET_CACHE_DIR));
        Assert.Empty(quick.Errors);
    }

    /// <summary>
    /// Both rounds use the guid "mine" and therefore the same picture file. The second picture is
    /// 16 wide instead of 8, so a file that was not renewed would show the old width.
    /// </summary>
    [Fact]
    public async Task A_picture_within_an_entry_becomes_a_file_that_is_renewed_and_stays_in_its_folder()
    {
        using HeadlessGame game = OwnHome.Start();
        var codec = new VehicleInfoProtoCacheCodec();
        foreach (int width in (int[])[8, 16])
        {
            VehicleInfo vehicle = WithPicture("mine", width);
            Assert.True(codec.CanCache(vehicle));
            VehicleInfo stub = codec.Deserialize(codec.Serialize(vehicle)!)!;
            Assert.Equal((null, "mine_thumb"), (stub.thumbnail, stub.streamingThumnail.assetGUID));

            // Otherwise the second round could get the first picture from memory, as both have the
            // name mine_thumb.
            ThumbnailCacheManager.Instance.Clear();
            using CacheLease<UiSprite>? shown = await game.RunUntilCompleted(VehicleThumbnailLoader.AsyncLoad(stub));
            Assert.Equal(width, shown!.Data.Width);
        }

        // This guid would lead out of the picture folder, so the record is refused and the failure
        // is logged.
        Assert.False(codec.CanCache(WithPicture("../../../planted", 8)));
        Assert.StartsWith("Embedded thumbnail extract failed", Assert.Single(game.Errors));
        // Two rounds have left one file, and the refused record has added none below the user
        // folder.
        Assert.Single(Directory.GetFiles(GamePaths.User, "*_thumb.png", SearchOption.AllDirectories));

        // Four bytes for each pixel: a picture of 8 by 4 needs 128 bytes.
        static VehicleInfo WithPicture(string guid, int width) =>
            new() { assetGuid = guid, thumbnail = new Texture(new TextureInfo(width, 4, PixelFormat.Rgba8Srgb), [new byte[width * 4 * 4]]) };
    }

    /// <summary>
    /// The first start fills the cache. Then the entry of spots10 is deleted, so that this file
    /// must be read from its bundle while the other 39 still have entries.
    /// </summary>
    [Fact]
    public void Files_that_wait_for_a_slower_one_follow_it_at_once_and_in_their_order()
    {
        string mod = Path.Combine(_home.Mods.FullName, "Universal_paint");
        // Range takes a start and a count, so this gives spots10 to spots49. With two digits
        // throughout, the order by name is also the order by number.
        string[] names = [.. Enumerable.Range(10, 40).Select(static number => $"spots{number}")];
        foreach (string name in names)
            File.WriteAllBytes(Path.Combine(mod, name + ".camo"), RecordBundle.Pack(new CamouflageData { Name = name, season = MapData.Season.Winter }));
        Start(out _).Dispose();
        File.Delete(PathOf(_home.FilesIn(ResourceConsts.ASSET_CACHE_DIR).Single(entry => entry.Contains(names[0]))));

        using HeadlessGame game = HeadlessGame.Start(4);
        game.RunUntil(() => Spotted().Any(), atMostSeconds: 30);
        // Checked as soon as the first name is seen: all 40 must be there by then, which fails if
        // the others trickle in later or overtake the slow one.
        Assert.Equal(names, Spotted());

        static IEnumerable<string> Spotted() =>
            CamouflageManager.Instance.GetSeasonCamo(MapData.Season.Winter).Select(static camouflage => camouflage.GetDescription().name).Where(static name => name.StartsWith("spots"));
    }

    /// <param name="opened">The bundles that the start has read.</param>
    private static HeadlessGame Start(out List<string> opened)
    {
        HeadlessGame game = HeadlessGame.Start(4);
        // A local function cannot capture an out parameter, so Note fills the same list through a
        // second variable.
        List<string> names = opened = [];
        AssetSys.Metrics!.SetEnabled(true);
        AssetSys.Metrics.OnBundleLoaded += Note;
        bool isScanned = false;
        // The handler has to be attached before the game runs on; if the scan ended earlier, the
        // wait below would not see it.
        AssetSys.Entry!.OnInitialScanCompleted += () => isScanned = true;
        game.RunUntil(() => isScanned, atMostSeconds: 30);
        // Bundles that are read after the scan, for example for the battle, must not count as read
        // by the start.
        AssetSys.Metrics.OnBundleLoaded -= Note;

        // Always wait until the same game time: a quicker start must not change the moment at which the battle begins.
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded && GameTime.Now >= 10, atMostSeconds: 30);
        return game;

        void Note(BundleStat bundle) => names.Add(bundle.BundleName);
    }

    /// <summary>
    /// Joins the content into one text, so a difference in a value or in the order makes the
    /// comparison fail. Vehicles and maps of the DIY types are left out.
    /// </summary>
    private static string Lists() => string.Join('\n', (string[])
    [
        .. VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: true).Where(static vehicle => vehicle is not AbstractDIYVehicleInfo).Select(static vehicle => $"{RecordJson.Write(vehicle)} {vehicle.isExtraFile}"),
        .. MapDataManager.Instance.GetMapList().Where(static map => map is not DIYMapData).Select(static map => $"{RecordJson.Write(map)} {map.SourceBundleName}"),
        .. ExternalPoolResourceManager.Instance.GetIdentifiers().Select(static pack => $"{pack.displayName} {pack.guid} {string.Join(' ', pack.spawns)}"),
        .. CamouflageManager.Instance.GetSeasonCamo(MapData.Season.Winter).Select(static camouflage => camouflage.GetDescription().name),
        .. CrewVoiceManager.Instance.GetAllCrewVoices().Select(static voice => $"{voice.GetDescription().voiceName} {voice.GetDescription().guid}")
    ]);

    /// <summary>
    /// The positions are compared exactly, so two battles must run alike step by step. Dead players
    /// are skipped, so a different number of survivors also shows.
    /// </summary>
    private static List<Vector3> Fight(HeadlessGame game)
    {
        game.Fight(new CaptureZoneGameMode());
        game.Run(8);
        return BattleSteps.Players.FindAll(static player => player.IsAlive).ConvertAll(static player => player.Vehicle!.GetPosition());
    }

    /// <summary>
    /// Entries are named relative to the cache folder, which lies within the mods folder; copying
    /// the mods therefore copies the cache too.
    /// </summary>
    private string PathOf(string entry) => Path.Combine(_home.Mods.FullName, ResourceConsts.ASSET_CACHE_DIR, entry);
}
