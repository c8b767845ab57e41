/*
 * Pins down the JSON that RecordJson reads and writes, for saved profiles and for designs. Profile
 * and its parts are the sample for saves; Gun and its shells are the sample for designs, where
 * "$type" picks the class. The stored names must be registered before such a class is read or
 * written, which the static constructor sees to. Several tests compare the whole text, so the
 * order of fields and the form of numbers count as much as the values.
 */
using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class RecordJsonTests
{
    /// <summary>The format of saved profiles: compact, fields in order, enums as numbers, nothing missing.</summary>
    internal const string Saved = """
        {"avatarInfo":{"avatar":"a1b2","avatarSkinIndex":2,"motto":"Vorwärts \"Ünal\"\\"},"cameraHeightList_v3":[{"vehicleGuid":"panther_g","isOverrideHeight":1,"height":2.25,"isOverrideFov":0,"fov":55}],"pinnedVehicles":["tiger_e","is3"],"garageMapInfoList_v2":[{"mapGuid":"","isOverridePosition":true,"groundStartPosition":{"x":1,"y":-0.5,"z":1E-05}}],"hasEnterTutorial":true,"lastSaveSyncTime":"","customStringArrayProperties":[{"group":"GARAGE","key":"recent","value":["x"]}],"soundSetting_v2":{"masterVolume_v2":0.1,"voiceToggles":[]},"totalPlayTime":12345.678,"skillPickMap":{"keyData":[3,1],"valueData":[30,10]}}
        """;

    /// <summary>
    /// Registers the StoredName classes below. Without it "Test.Shells.Heat" would be as unknown as
    /// a misspelt name.
    /// </summary>
    static RecordJsonTests() => TypeNames.AddAll(typeof(RecordJsonTests).Assembly);

    [Fact]
    public void A_saved_profile_is_written_back_byte_for_byte()
    {
        var profile = RecordJson.Read<Profile>(Saved);
        Assert.Equal(("Vorwärts \"Ünal\"\\", Toggle.opened, 1E-05f), (profile.avatarInfo.motto, profile.cameraHeightList_v3[0].isOverrideHeight, profile.garageMapInfoList_v2[0].groundStartPosition.Z));
        // AfterReading pairs the two lists by position: keys [3,1] and values [30,10] make Map[3]
        // = 30.
        Assert.Equal(30, profile.skillPickMap.Map[3]);
        // BeforeStoring fills both lists from Map again, so this also checks that the pairs keep
        // their order.
        Assert.Equal(Saved, RecordJson.Write(profile));
    }

    [Fact]
    public void Reading_changes_only_what_the_text_names()
    {
        var profile = new Profile { hasEnterTutorial = true, pinnedVehicles = ["old", "older"] };
        // The reference is kept to show that Fill changes the nested object in place and does not
        // put a new one there.
        Sound sound = profile.soundSetting_v2;
        sound.masterVolume_v2 = 0.3f;
        // The text also tries leniency: a comment, a trailing comma, an unknown field, and null
        // for a string, which must leave "" behind.
        RecordJson.Fill(profile, """
            { // written by a careful hand
              "pinnedVehicles": ["new"], "soundSetting_v2": {"voiceToggles": [1]}, "unknown": [{"a": 1}], "lastSaveSyncTime": null,
              "garageMapInfoList_v2": [{"groundStartPosition": [1, 2, 3]}, {"groundStartPosition": {"y": 5}}], }
            """);

        // A list is replaced and not lengthened: both old names are gone.
        Assert.Equal(["new"], profile.pinnedVehicles);
        Assert.Same(sound, profile.soundSetting_v2);
        Assert.Equal((0.3f, 1, "", true), (sound.masterVolume_v2, sound.voiceToggles[0], profile.lastSaveSyncTime, profile.hasEnterTutorial));
        // A vector may come as an array or as an object, and a component that is left out is zero:
        // {"y": 5} gives (0, 5, 0).
        Assert.Equal([new Vector3(1, 2, 3), new Vector3(0, 5, 0)], profile.garageMapInfoList_v2.Select(map => map.groundStartPosition));
        // Some editors begin every file with a byte order mark.
        Assert.Equal(55, RecordJson.Read<Profile>("\uFEFF{\"cameraHeightList_v3\":[{}]}"u8.ToArray()).cameraHeightList_v3[0].fov);
    }

    /// <summary>
    /// Null strings become "", a null list becomes [], and NaN, for which JSON has no number,
    /// becomes 0. The expected text is that of two records, one after the other.
    /// </summary>
    [Fact]
    public void Nothing_missing_or_undefined_keeps_a_record_from_being_saved() =>
        Assert.Equal("""{"avatar":"","avatarSkinIndex":0,"motto":""}""" + """{"masterVolume_v2":0,"voiceToggles":[]}""",
            RecordJson.Write(new Avatar { avatar = null!, motto = null! }) + RecordJson.Write(new Sound { masterVolume_v2 = float.NaN, voiceToggles = null! }));

    [Fact]
    public void A_limit_that_was_taken_away_stays_away()
    {
        // The field starts at 5, so leaving null out of the text would bring the limit back on
        // reading. It has to be written and then read as null.
        string json = RecordJson.Write(new Limits { most = null });
        Assert.Equal("""{"most":null,"least":2}""", json);
        Assert.Null(RecordJson.Read<Limits>(json).most);
    }

    [Fact]
    public void Designs_keep_decimal_places_and_name_open_classes()
    {
        // Every detail of this text must survive: ".0" on a whole float but not on the short, the
        // null name, the exponent, and the fields of the base class before those of the derived
        // one.
        const string gun = """{"calibre":{"isEnabled":true,"value":75.0},"drum":2,"shells":[{"$type":"Test.Shells.Heat, Core","name":null,"cone":0.5},{"$type":"Test.Shells.Smoke, Core","name":"fog","seconds":1E+20}]}""";
        var read = RecordJson.Read<Gun>(gun);
        Assert.Equal((75f, 0.5f), (read.calibre.value, ((Heat)read.shells[0]).cone));
        Assert.Equal(gun, RecordJson.Designs.Write(read));
    }

    /// <summary>
    /// The cases cover class names that are unknown, of the wrong kind, unlisted or absent; numbers
    /// with a fraction or out of range; half a surrogate pair in a value and in a field name; and a
    /// wrong or broken outermost value. All end in the same exception, so a caller has one type to
    /// catch.
    /// </summary>
    [Theory]
    [InlineData("""{"shells":[{"$type":"Test.Shells.Unheard, Core"}]}""")]
    [InlineData("""{"shells":[{"$type":"Test.Shells.NoShell"}]}""")]
    [InlineData("""{"shells":[{"$type":"System.IO.FileInfo"}]}""")]
    [InlineData("""{"shells":[{"name":"no class"}]}""")]
    [InlineData("""{"drum":1.5}""")]
    [InlineData("""{"drum":99999999999}""")]
    [InlineData("""{"calibre":{"value":1e999}}""")]
    [InlineData("""{"calibre":[1]}""")]
    [InlineData("""{"shells":[{"$type":"Test.Shells.Heat","name":"\ud83d"}]}""")]
    [InlineData("""{"\ud83d":1}""")]
    [InlineData("[]")]
    [InlineData("null")]
    [InlineData("{")]
    public void Text_that_does_not_fit_is_refused(string json) => Assert.Throws<BadDataException>(() => RecordJson.Read<Gun>(json));

    /// <summary>
    /// An empty shell would be refused anyway for want of a class. Looking for "values" in the
    /// message makes sure that the sheer number was the reason.
    /// </summary>
    [Fact]
    public void Short_text_that_stands_for_gigabytes_is_refused() =>
        Assert.Contains("values", Assert.Throws<BadDataException>(() => RecordJson.Read<Gun>($$"""{"shells":[{{string.Join(',', Enumerable.Repeat("{}", 3_000_000))}}]}""")).Message);

    /// <summary>
    /// The counterpart of the test above: the limit must not take three million commas inside one
    /// string for separators.
    /// </summary>
    [Fact]
    public void Commas_in_texts_are_no_values() =>
        Assert.Equal(3_000_000, RecordJson.Read<Profile>($$"""{"pinnedVehicles":["{{new string(',', 3_000_000)}}"]}""").pinnedVehicles[0].Length);

    /// <summary>
    /// The path leads from the outer field to the inner one, and items count from zero, so the
    /// second camera is item 1.
    /// </summary>
    [Fact]
    public void A_refusal_says_where_and_what()
    {
        var failure = Assert.Throws<BadDataException>(() => RecordJson.Read<Profile>("""{"cameraHeightList_v3":[{},{"fov":"wide"}]}"""));
        Assert.Equal("cameraHeightList_v3: item 1: fov: a number (Single) is wanted here, not \"wide\"", failure.Message);
    }

    // In lower case, like the options in the game's settings.
    public enum Toggle { closed, opened }

    /// <summary>
    /// The fields stand in the order in which Saved lists them. Moving, renaming or adding a stored
    /// one changes the written text and breaks the comparison.
    /// </summary>
    public sealed class Profile
    {
        public Avatar avatarInfo = new();
        public List<CameraConfigure> cameraHeightList_v3 = [];
        public List<string> pinnedVehicles = [];
        public List<GarageMap> garageMapInfoList_v2 = [];
        public bool hasEnterTutorial;
        public string lastSaveSyncTime = "";
        public List<Property<string[]>> customStringArrayProperties = [];
        public Sound soundSetting_v2 = new();
        public double totalPlayTime;
        [Stored] public NumberMap skillPickMap = new();
        /// <summary>
        /// Neither this field nor the delegate below may show up in the written text.
        /// </summary>
        [NotStored] public bool isAdaptiveDegraded = true;
        public Action? OnChanged;
    }

    public sealed class Avatar
    {
        public string avatar = "";
        public int avatarSkinIndex;
        public string motto = "";
    }

    public sealed class CameraConfigure
    {
        public string vehicleGuid = "";
        public Toggle isOverrideHeight;
        public float height;
        public Toggle isOverrideFov;
        /// <summary>
        /// Items that do not name the field keep this value, as the test with the byte order mark
        /// expects.
        /// </summary>
        public float fov = 55;
    }

    public sealed class GarageMap
    {
        public string mapGuid = "";
        public bool isOverridePosition;
        public Vector3 groundStartPosition;
    }

    public sealed class Property<T>
    {
        public string group = "";
        public string key = "";
        public T value = default!;
    }

    public sealed class Sound
    {
        public float masterVolume_v2 = 1;
        public List<int> voiceToggles = [];
    }

    /// <summary>
    /// Stores a dictionary as two lists of equal length. The lists serve only for storing: Map
    /// holds the real content, and changes to it reach the text through BeforeStoring.
    /// </summary>
    public sealed class NumberMap : IStoredCallbacks
    {
        public readonly Dictionary<int, int> Map = [];
        /// <summary>
        /// The lists are private, and the attribute marks them for storing all the same.
        /// </summary>
        [Stored] private List<int> keyData = [];
        [Stored] private List<int> valueData = [];

        public void BeforeStoring() => (keyData, valueData) = ([.. Map.Keys], [.. Map.Values]);

        /// <summary>
        /// Stops at the shorter list, so keys [3,1] with values [30] give only 3 = 30. A key that
        /// comes twice keeps its last value, and what Map already holds stays unless a key
        /// overwrites it.
        /// </summary>
        public void AfterReading()
        {
            for (int i = 0; i < Math.Min(keyData.Count, valueData.Count); i++)
                Map[keyData[i]] = valueData[i];
        }
    }

    /// <summary>
    /// Both defaults differ from null, so a null that got lost on the way would show.
    /// </summary>
    public sealed class Limits
    {
        public int? most = 5;
        public int? least = 2;
    }

    public sealed class Gun
    {
        public Switchable<float> calibre = new();
        public short drum;
        public List<Shell> shells = [];
    }

    public sealed class Switchable<T>
    {
        public bool isEnabled;
        public T value = default!;
    }

    /// <summary>
    /// Being abstract, it cannot be made without a "$type" that names a derived class.
    /// </summary>
    public abstract class Shell
    {
        public string? name;
    }

    [StoredName("Test.Shells.Heat")]
    public sealed class Heat : Shell
    {
        public float cone;
    }

    [StoredName("Test.Shells.Smoke")]
    public sealed class Smoke : Shell
    {
        public float seconds;
    }

    /// <summary>
    /// Has a registered name but is no Shell, so reading it into the list tests the check of the
    /// kind and not that of the name.
    /// </summary>
    [StoredName("Test.Shells.NoShell")]
    public sealed class NoShell;
}
