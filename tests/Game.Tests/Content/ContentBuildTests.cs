/*
 * Runs the content builder on sources in a temporary folder and checks what it builds, what it
 * leaves alone and how it reports mistakes. The tests write small sound banks or copy real sources
 * and spoil one detail, then start the jobs through Run, which returns the problems as lines of
 * text. Build is the short way for runs that must have none. Sources lie under "content" and
 * results under "game" in the same folder, which is new for each test, so that only repeated
 * builds within a test can reuse results.
 */
using System.Text.RegularExpressions;
using Vantrel.ContentBuilder;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Content;

/// <summary>Builds small content folders as an author does: over and over, with mistakes now and then.</summary>
public sealed class ContentBuildTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("content-").FullName;

    /// <summary>
    /// Registers the game's type names once, before the first test of this class builds anything.
    /// </summary>
    static ContentBuildTests() => TypeNames.AddAll(typeof(GameStart).Assembly);

    private string Sounds => Path.Combine(_folder, "content", "sounds");
    private string Output => Path.Combine(_folder, "game");

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public async Task Only_what_changed_is_built_again_and_what_lost_its_source_goes()
    {
        WriteBank("doors", "reload");
        WriteBank("bells", "ricochet");
        await Build();
        // The time of writing shows whether a bank was built again: it stays the same if the build
        // left the file alone.
        DateTime doors = BuiltAt("doors.bank"), bells = BuiltAt("bells.bank");

        // Nothing has changed since the last build, so neither file may be written.
        await Build();
        Assert.Equal((doors, bells), (BuiltAt("doors.bank"), BuiltAt("bells.bank")));

        // Another kind of sound changes the source of this bank only, so the other must keep its
        // time.
        WriteBank("bells", "reload");
        await Build();
        Assert.Equal(doors, BuiltAt("doors.bank"));
        Assert.True(BuiltAt("bells.bank") > bells);

        // The author has deleted a built file, and the source of another.
        File.Delete(BankPath("doors.bank"));
        File.Delete(Path.Combine(Sounds, "bells.json"));
        // One bank has a source but no result, the other a result but no source. The first must
        // come back although its source is unchanged, the second must go.
        await Build();
        Assert.True(File.Exists(BankPath("doors.bank")));
        Assert.False(File.Exists(BankPath("bells.bank")));
    }

    [Fact]
    public async Task A_mistake_is_named_with_its_place_and_stops_nothing_else()
    {
        WriteBank("good", "reload");
        WriteBank("odd", "trumpet");
        // The misspelt "kinds" is in the third line of this text, hence the "(3)" expected below.
        File.WriteAllText(Path.Combine(Sounds, "torn.json"), "{\n  \"events\": [\n    {\"name\": \"a\", \"kinds\": \"gun\"}\n  ]\n}");
        // Uses Run and not Build, because Build fails on the first problem.
        IReadOnlyList<string> problems = await Run();

        Assert.Equal(2, problems.Count);
        // The line must begin with the file, quote the wrong word and offer known kinds, of which
        // "ricochet" is one.
        Assert.Contains(problems, problem => problem.StartsWith(Path.Combine(Sounds, "odd.json")) && problem.Contains("'trumpet'") && problem.Contains("ricochet"));
        Assert.Contains(problems, problem => problem.StartsWith(Path.Combine(Sounds, "torn.json") + "(3)") && problem.Contains("kinds"));
        Assert.True(File.Exists(BankPath("good.bank")));

        // After the correction, the next build makes the bank.
        WriteBank("odd", "ricochet");
        // The torn file must go as well, since Build accepts no problem at all.
        File.Delete(Path.Combine(Sounds, "torn.json"));
        await Build();
        Assert.True(File.Exists(BankPath("odd.bank")));
    }

    [Fact]
    public async Task The_same_sources_give_the_same_bytes()
    {
        string vehicles = Directory.CreateDirectory(Path.Combine(_folder, "content", "vehicles")).FullName;
        File.Copy(Path.Combine(ContentSources, "vehicles", "jagdpanzer38.json"), Path.Combine(vehicles, "jagdpanzer38.json"));
        WriteBank("doors", "gun");
        string[] names = ["vehicles/jagdpanzer38", "sounds/doors"];
        // The output is deleted before each of the two builds, so the second cannot simply keep
        // the files of the first.
        byte[][] first = await BuildAfresh(names), second = await BuildAfresh(names);
        Assert.All(first.Zip(second), pair => Assert.Equal(pair.First, pair.Second));
    }

    /// <summary>Online rooms compare versions to keep out players with other shells and armour, but not players who only read other names.</summary>
    [Theory]
    [InlineData("Jagdpanzer 38(t)", "Tank destroyer", true)]
    [InlineData("\"front\": 60", "\"front\": 61", false)]
    [InlineData("\"penetration\": 135", "\"penetration\": 136", false)]
    public void A_vehicle_that_fights_otherwise_has_another_version(string before, string after, bool isSame)
    {
        string[] files = ["vehicles/jagdpanzer38.json", "guns/75mm-l48.json"];
        // Replacing the text with itself leaves the sources as they are, which gives the version
        // to compare with.
        Assert.Equal(isSame, VersionWith(before) == VersionWith(after));

        uint VersionWith(string text)
        {
            // The text is replaced in both files; one that does not contain it is copied
            // unchanged. So a row need not say which file it means.
            foreach (string file in files)
                File.WriteAllText(Path.Combine(_folder, Path.GetFileName(file)), File.ReadAllText(Path.Combine(ContentSources, file)).Replace(before, text));
            var guns = new GunFolder(_folder);
            guns.Read("guns/75mm-l48");
            // The job's number is the same in both calls, so only the replaced text can make the
            // versions differ.
            return guns.VersionOf(Path.Combine(_folder, "jagdpanzer38.json"), job: 1);
        }
    }

    /// <summary>
    /// Each row names a job, the text to spoil, its replacement, and two things the message must
    /// contain: the place and the way out. In the first row "trackWidth" becomes "trakWidth"; the
    /// message must point to $.gear.trakWidth and offer "trackWidth, pitch".
    /// </summary>
    [Theory]
    [InlineData("vehicles/jagdpanzer38", "\"trackWidth\"", "\"trakWidth\"", "$.gear.trakWidth", "trackWidth, pitch")]
    [InlineData("vehicles/jagdpanzer38", "\"EN\"", "\"en\"", "$.name", "EN")]
    [InlineData("vehicles/jagdpanzer38", "\"Driver\"", "\"Drivr\"", "'Drivr'", "Driver")]
    [InlineData("vehicles/tiger_e", "[2.19, 1.78], [-2.94, 1.78]", "[2.19, 1.74], [-2.94, 1.74]", " at <", "overlap")]
    [InlineData("sounds/interface", "\"volume\": 0.35", "\"volume\": 0", "'click'", "silent")]
    [InlineData("sounds/interface", "\"click\", \"bus\": \"Players", "\"click\", \"bus\": \"Playrs", "'Playrs'", "Players")]
    [InlineData("effects/pack", "weapons/wreck", "weapons/wrek", "'DestroyEffect'", "content/sounds")]
    public async Task What_is_out_of_place_stops_the_build_with_file_place_and_way_out(string job, string right, string wrong, string place, string wayOut)
    {
        // All three folders are copied because one may refer to another: the last row spoils the
        // name of a sound within an effect, and the message must lead to content/sounds.
        foreach (string folder in (string[])["vehicles", "sounds", "effects"])
        {
            string copies = Directory.CreateDirectory(Path.Combine(_folder, "content", folder)).FullName;
            foreach (string source in Directory.EnumerateFiles(Path.Combine(ContentSources, folder)))
                File.Copy(source, Path.Combine(copies, Path.GetFileName(source)));
        }

        string file = Path.GetFullPath(Path.Combine(_folder, "content", job + ".json"));
        // If the text to spoil were no longer in the source, the file would stay good, and Single
        // below would fail for want of a problem.
        File.WriteAllText(file, File.ReadAllText(file).Replace(right, wrong));
        string problem = Assert.Single(await Run([.. ContentJobs.In(Path.Combine(_folder, "content")).Where(known => known.Name == job)], quality: 128));
        Assert.StartsWith(file, problem);
        Assert.Contains(place, problem);
        Assert.Contains(wayOut, problem);
    }

    /// <summary>
    /// The first and the third argument are regular expressions. The third covers file line, path
    /// in the document and advice: a mass of 41 must give "$.mass: No vehicle has 41." and mention
    /// kilograms.
    /// </summary>
    [Theory]
    [InlineData(@"""mass"": \d+", @"""mass"": 41", @"\(\d+\): .*\$\.mass: No vehicle has 41\. .*kilograms")]
    [InlineData(@"""wheels"": \d+,", "", @"\(\d+\): .*\$\.gear\.wheels: It is missing")]
    [InlineData(@"""hull"": \[", @"""hull"": [null,", @"\(5\): .*A list holds 'null'")]
    [InlineData(@"""rank""", @"""rnak""", @"\(\d+\): .*'rnak'.* rank")]
    public async Task A_figure_that_no_vehicle_has_is_refused_in_one_line_however_many_jobs_read_it(string right, string wrong, string expected)
    {
        string file = Path.Combine(Directory.CreateDirectory(Path.Combine(_folder, "content", "vehicles")).FullName, "t34_85.json");
        File.WriteAllText(file, Regex.Replace(File.ReadAllText(Path.Combine(ContentSources, "vehicles", "t34_85.json")), right, wrong));
        Directory.CreateDirectory(Path.Combine(_folder, "content", "guns"));
        // Picks the jobs by the end of their name, whatever folder comes before it, and so gets
        // all those that are named after this vehicle.
        ContentJob[] readers = [.. ContentJobs.In(Path.Combine(_folder, "content")).Where(job => job.Name.EndsWith("/t34_85"))];

        // With a single reader the next line would prove nothing. Several of them meet the same
        // mistake, and the result must still be one line.
        Assert.True(readers.Length > 1);
        Assert.Matches(expected, Assert.Single(await Run(readers, quality: 128)));
    }

    [Fact]
    public async Task A_text_that_is_nowhere_is_named_with_the_place_that_asks_for_it()
    {
        string file = Path.Combine(ContentSources, "vehicles", "bastion.json");
        // The only text here belongs to another vehicle, so the key of the one under test is
        // missing.
        File.WriteAllText(Path.Combine(_folder, "vehicles.txt"), "vehicle_gepard=Anti-aircraft tank.");
        string problem = Assert.Single(await Run([new TextKeyJob(_folder, [file])], quality: 128));
        Assert.StartsWith($"{Path.GetFullPath(file)}(2)", problem);
        Assert.Contains("'vehicle_bastion'", problem);
    }

    /// <summary>
    /// These rows leave the JSON readable and break the aircraft itself. Turning -7.0 into 7.0, for
    /// instance, must be answered with "would tip over". The first two arguments serve
    /// Regex.Replace, the last is plain text.
    /// </summary>
    [Theory]
    [InlineData(@"""tanks"": .*", @"""tanks"": [],", "no module of the kind OilTank")]
    [InlineData(@"-0\.4, -7\.0\]", "-0.4, 7.0]", "would tip over")]
    [InlineData(@"""kind"": ""rudder""", @"""kind"": ""flap""", "needs one control of the kind Flap")]
    [InlineData(@"""name"": ""Scoop""", @"""name"": ""OilCooler""", "are called 'OilCooler'")]
    [InlineData(@"\[0, 0\.98, -0\.6\]", "[0, 3, -0.6]", "no room for Crew")]
    public async Task An_aircraft_that_could_not_stand_steer_or_fight_is_refused(string right, string wrong, string expected)
    {
        string file = Path.Combine(_folder, "il2.json");
        File.WriteAllText(file, Regex.Replace(File.ReadAllText(Path.Combine(ContentSources, "aircraft", "il2.json")), right, wrong));

        Assert.Contains(expected, Assert.Single(await Run([new AircraftJob(file)], quality: 128)));
    }

    /// <summary>
    /// Jobs that each ask for more memory than the machine has must still run, one after another,
    /// and not be refused or wait for ever.
    /// </summary>
    [Fact]
    public async Task What_takes_more_memory_than_there_is_is_built_alone()
    {
        HugeJob[] jobs = [.. "abcd".Select(static letter => new HugeJob($"{letter}"))];
        Assert.Empty(await Run(jobs));
        Assert.All(jobs, static job => Assert.Equal(1, job.AtOnce));
    }

    [Fact]
    public void Every_asset_that_the_code_asks_for_by_name_was_built()
    {
        // The quotation marks are only looked at, not matched, so the results are bare names such
        // as vehiclelit.mat.
        string[] asked = [.. EveryScreenTests.GameSources()
            .SelectMany(static file => Regex.Matches(File.ReadAllText(file), @"(?<="")[a-z]+\.(mat|prefab|asset|tex|controller|utiltiy)(?="")")).Select(static name => name.Value)];
        // A known name must be among them. If the search found nothing, the check of all names
        // below would pass without checking any.
        Assert.Contains("vehiclelit.mat", asked);
        HashSet<string> built = [.. Directory.EnumerateFiles(Path.Combine(GamePaths.GameData, "BuiltInRes"), "*", SearchOption.AllDirectories).Select(static file => Path.GetFileName(file))];
        Assert.All(asked, name => Assert.True(built.Contains(name), $"there is no {name}"));
    }

    /// <summary>Folder of the content's sources, found relative to the game data that was built from them.</summary>
    internal static string ContentSources => Path.GetFullPath(Path.Combine(GamePaths.GameData, "..", "..", "content"));

    private async Task<byte[][]> BuildAfresh(string[] names)
    {
        // Without this the runner could keep the earlier files, and the comparison of two builds
        // would be one of a file with itself.
        if (Directory.Exists(Output))
            Directory.Delete(Output, recursive: true);
        ContentJob[] jobs = [.. ContentJobs.In(Path.Combine(_folder, "content")).Where(job => names.Contains(job.Name))];
        // A misspelt name would otherwise just select fewer jobs.
        Assert.Equal(names.Length, jobs.Length);
        Assert.Empty(await Run(jobs, quality: 128));
        // The order in which a folder is listed is not guaranteed; sorting by ordinal value makes
        // the two builds pair up file by file.
        return [.. Directory.EnumerateFiles(Output, "*", SearchOption.AllDirectories).Order(StringComparer.Ordinal).Select(File.ReadAllBytes)];
    }

    private async Task Build() => Assert.Empty(await Run());

    /// <summary>
    /// Looks for the jobs anew on each call, so sources that were added or deleted since the last
    /// build are taken into account.
    /// </summary>
    private Task<IReadOnlyList<string>> Run() =>
        Run([.. ContentJobs.In(Path.Combine(_folder, "content")).Where(job => job.Name.StartsWith("sounds/"))]);

    /// <summary>
    /// Returns the problems instead of failing on them. Quality becomes the texture size; the tests
    /// with real vehicles pass 128 to have less to compute.
    /// </summary>
    private async Task<IReadOnlyList<string>> Run(ContentJob[] jobs, int quality = 1024)
    {
        var settings = new BuildSettings(Path.Combine(_folder, "content"), Output) { TextureSize = quality };
        using var terminal = new Terminal();
        // The await is needed: returning the task itself would dispose of the terminal while the
        // jobs still write to it.
        return await new JobRunner(settings, jobs, terminal).Run();
    }

    private void WriteBank(string bank, string kind)
    {
        Directory.CreateDirectory(Sounds);
        // The two dollar signs make {{kind}} the hole and leave single braces to the JSON. The
        // word serves as both name and kind, so an unknown kind also changes the event's name.
        File.WriteAllText(Path.Combine(Sounds, bank + ".json"), $$"""{"events": [{"name": "{{kind}}", "kind": "{{kind}}", "bus": "Weapons", "calibre": 20}]}""");
    }

    /// <summary>
    /// Claims a vast amount of memory, uses little, and records how many of its kind were being
    /// built when it began.
    /// </summary>
    private sealed class HugeJob(string name) : ContentJob
    {
        /// <summary>
        /// Static, because the jobs must count each other.
        /// </summary>
        private static int _running;

        public override string Name => name;
        public override int Version => 1;
        /// <summary>
        /// 1 &lt;&lt; 24 megabytes are 16,777,216, or 16 terabytes.
        /// </summary>
        public override int Megabytes => 1 << 24;
        public int AtOnce { get; private set; }

        public override void Build(JobOutput output)
        {
            // Increment returns the new count in one step, even with several threads: 1 if the job
            // is alone, 2 if another is still between this line and the Decrement.
            AtOnce = Interlocked.Increment(ref _running);
            output.Write(name, new byte[1 << 20]);
            Interlocked.Decrement(ref _running);
        }
    }

    private string BankPath(string bank) => Path.Combine(Output, "BuiltInRes", "sounds", bank);
    /// <summary>
    /// For a missing file this gives a fixed time long past and no exception, so a bank that was
    /// not built fails the comparison with an earlier time.
    /// </summary>
    private DateTime BuiltAt(string bank) => File.GetLastWriteTimeUtc(BankPath(bank));
}
