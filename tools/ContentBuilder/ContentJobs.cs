/*
 * Lists the work of a build by looking through the source folders, without running any of it. In
 * fills one list from top to bottom, and the order matters: some jobs are handed others that must
 * already be in the list, such as the maps for the mode cards. Files does the searching, so a new
 * source file in a listed folder gets its jobs without a change here. The package jobs come last
 * and receive the whole list.
 */
namespace Vantrel.ContentBuilder;

/// <summary>All jobs of the build. Most are found by listing the folders of <c>content/</c>.</summary>
public static class ContentJobs
{
    /// <summary>The folders below <c>BuiltInRes</c>.</summary>
    private static readonly string[] Packages = ["characters", "core", "maps", "sounds", "vehicles"];

    /// <summary>Folders whose files refer to texts by their keys.</summary>
    private static readonly string[] NamingTexts = ["aircraft", "configs", "core", "modes", "sounds", "vehicles", "voices"];

    /// <param name="withFonts">Pack the fetched fonts even if this system has its own, as a release must.</param>
    public static IReadOnlyList<ContentJob> In(string source, bool withFonts = false)
    {
        var jobs = new List<ContentJob>();
        jobs.AddRange(Files(source, "data", "*.node.json").Select(file => new DataSceneJob(file)));
        jobs.AddRange(Files(source, "campaigns", "*.json").Select(file => new CampaignJob(file)));
        jobs.Add(new LuaProjectJob(Path.Combine(source, "lua")));
        jobs.Add(new LuaApiJob());
        // Asking for fonts always adds this job and marks it as required. Otherwise it is added
        // only where the system lacks the faces, and is not required.
        if (withFonts || !FontJob.SystemHasFaces())
            jobs.Add(new FontJob(Path.Combine(source, "fonts"), isRequired: withFonts));
        // Copies the font jobs found so far, so the font job has to be added before this line.
        // Without one, the language job gets an empty list.
        jobs.Add(new LanguageJob(Path.Combine(source, "lang"), [.. jobs.OfType<FontJob>()]));
        jobs.Add(new TextKeyJob(Path.Combine(source, "lang", "EN"), [.. NamingTexts.SelectMany(folder => Files(source, folder, "*.json"))]));
        jobs.Add(new CoreTableJob(Path.Combine(source, "tables"), [.. Files(source, "vehicles", "*.json")], [.. Files(source, "aircraft", "*.json")]));
        jobs.AddRange(Files(source, "configs", "*.json").Select(file => new ConfigJob(file)));
        jobs.AddRange(Files(source, "core", "*.json").Select(file => new AssetJob(file)));
        // Many files can share a folder, so Distinct leaves one job for each folder that directly
        // holds a file.
        jobs.AddRange(LooseBundleJob.FilesBelow(Path.Combine(source, "bundles")).Select(Path.GetDirectoryName).Distinct()
            .Select(folder => new LooseBundleJob(folder!, "BuiltInRes/core")));
        jobs.AddRange(Files(source, "atlases", "*.json").Select(file => new AtlasJob(file)));
        jobs.AddRange(Files(source, "people", "*.json").Select(file => new PersonJob(file)));
        jobs.AddRange(Files(source, "people", "*.json").Select(file => new SoldierThumbnailJob(file, [.. Files(source, "weapons", "*.json")])));
        jobs.Add(new HatchPoseJob());
        jobs.AddRange(Files(source, "commanders", "*.json").Select(file => new CommanderJob(file)));
        jobs.Add(new SoldierMovesJob());
        jobs.AddRange(Files(source, "weapons", "*.json").Select(file => new WeaponJob(file)));
        jobs.AddRange(Files(source, "portraits", "*.json").Select(file => new PortraitJob(file)));
        jobs.AddRange(Files(source, "vehicles", "*.json").Select(file => new VehicleJob(file)));
        jobs.AddRange(Files(source, "vehicles", "*.json").Select(file => new VehicleThumbnailJob(file)));
        jobs.AddRange(Files(source, "vehicles", "*.json").Select(file => new VehicleRecordJob(file, Path.Combine(source, "guns"))));
        // This path and the other fixed vehicle paths are passed on without a look at the disk, so
        // renaming such a source means changing it here too.
        jobs.Add(new MeshPartsJob(Path.Combine(source, "vehicles", "pz4_h.json")));
        jobs.Add(new ChassisJob(Path.Combine(source, "vehicles", "pz4_h.json"), Path.Combine(source, "guns")));
        jobs.Add(new ItemPartsJob(Path.Combine(source, "vehicles", "pz4_h.json"), Path.Combine(source, "guns")));
        jobs.Add(new ExampleDesignsJob(Path.Combine(source, "workshop", "examples")));
        jobs.AddRange(Files(source, "workshop", "*.json").Select(static file => new VehicleJob(file)));
        // Comes after both the vehicles and the workshop, so that the models of both get their
        // parts. ToList finishes reading the list before AddRange starts to grow it; without it,
        // the enumeration would fail as soon as the first job was added.
        jobs.AddRange(jobs.OfType<VehicleJob>().Select(model => new VehiclePartsJob(model.Inputs[0], Path.Combine(source, "guns"), model)).ToList());
        jobs.AddRange(Files(source, "aircraft", "*.json").SelectMany(file => new ContentJob[]
        {
            new AircraftJob(file), new AircraftRecordJob(file, Path.Combine(source, "guns"))
        }));
        jobs.AddRange(Files(source, "maps", "*.json").Select(file => new MapJob(file)));
        jobs.Add(new LooseMapJob());
        jobs.Add(new CountrysideJob());
        jobs.Add(new BuildingsJob());
        jobs.Add(new MapItemsJob(Path.Combine(source, "vehicles", "panther_g.json")));
        // Files does not look into subfolders, so these examples are not picked up as ordinary
        // maps above.
        jobs.AddRange(Files(source, "maps/items", "*.json").Select(static file => new ExampleMapJob(file)));
        // A full file name as the pattern makes the job optional: no tuning file, no job.
        jobs.AddRange(Files(source, "sea", "tuning.json").Select(file => new SeaJob(file)));
        jobs.AddRange(GarageJob.All());
        jobs.Add(new BattleRewardJob());
        jobs.Add(new EmptySceneJob());
        jobs.Add(new ApronJob());
        jobs.Add(new ShowcaseJob());
        jobs.Add(new SampleModJob());
        jobs.AddRange(Files(source, "modes", "*.json").Select(file => new ModeCardJob(file, [.. jobs.OfType<MapJob>()])));
        jobs.AddRange(Files(source, "sounds", "*.json").Select(file => new SoundBankJob(file)));
        jobs.AddRange(Files(source, "voices", "*.json").Select(file => new VoiceJob(file)));
        jobs.Add(new KillSoundJob());
        jobs.AddRange(Files(source, "tables", "decals.json").Select(file => new DecalJob(file)));
        jobs.Add(new LampJob());
        jobs.AddRange(Files(source, "interiors", "*.json").Select(file => new InteriorJob(file, Path.Combine(source, "vehicles"))));
        jobs.Add(new DirtJob());
        jobs.Add(new ColorLutJob());
        jobs.AddRange(Files(source, "weather/clouds", "*.json").Select(file => new CloudVariantJob(file)));
        // The cloud variants have to be in the list by now, as the weather job gets a copy of
        // those found so far.
        jobs.AddRange(Files(source, "weather", "catalog.json").Select(file => new WeatherJob(file, [.. jobs.OfType<CloudVariantJob>()])).ToList());
        // Kept in a variable because the effect pack below needs this same job, not a second one.
        var sheets = new EffectSheetJob();
        jobs.Add(sheets);
        jobs.Add(new SkillModelJob());
        jobs.Add(new EffectPackJob(Path.Combine(source, "effects"), sheets, [.. Files(source, "sounds", "*.json")]));
        jobs.AddRange(ScreenJob.All());
        jobs.AddRange(Files(source, "data", "*.jpg").Select(file => new DataPictureJob(file)));
        // Each package job gets the list of all other jobs. The package jobs themselves go only
        // into the returned list, so none of them sees itself or another package.
        return [.. jobs, .. Packages.Select(package => new PackageJob(package, jobs))];
    }

    /// <summary>
    /// A missing folder counts as an empty one. Sorting by ordinal value gives the same order on
    /// every system, whatever its language or the order in which the disk lists files.
    /// </summary>
    internal static IEnumerable<string> Files(string source, string folder, string pattern)
    {
        string path = Path.Combine(source, folder);
        return Directory.Exists(path) ? Directory.EnumerateFiles(path, pattern).Order(StringComparer.Ordinal) : [];
    }
}
