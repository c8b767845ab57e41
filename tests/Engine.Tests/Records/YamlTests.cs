/*
 * Checks how Yaml reads and writes designs: an exact round trip, names that look like other
 * values, unknown fields, and text that must be refused. Design, Rule and Place are the sample
 * classes. The last tests set limits on nesting and size against a large design that must still
 * pass.
 */
using System.Numerics;
using Vantrel.Engine;
using Xunit;
using YamlDotNet.Serialization;

namespace Vantrel.Tests;

public sealed class YamlTests
{
    /// <summary>
    /// Both rules share one position, written once with the anchor &amp;o0 and then referred to by
    /// *o0.
    /// </summary>
    internal const string Saved = """
        guid: 7f
        verion: 1
        spawns: InAirport
        rules:
        - ruleGuid: a
          deltaPos: &o0
            x: 1
            y: -0.5
            z: 0
          isMain: true
        - ruleGuid: b
          deltaPos: *o0
          isMain: false

        """;

    [Fact]
    public void A_design_is_written_back_as_it_was_read()
    {
        var design = Yaml.Read<Design>(Saved)!;
        Assert.Equal((Spawn.InAirport, 1, new Vector3(1, -0.5f, 0)), (design.spawns, design.versionCode, design.rules[1].deltaPos.Value));
        // The texts match only if both rules hold the same Place object after reading. Two equal
        // copies would be written out twice.
        Assert.Equal(Saved, Yaml.Write(design));
    }

    /// <summary>
    /// Written without quotes, these would be taken for null, a truth value, a number or a bit of
    /// YAML structure, so the writer has to mark them as text.
    /// </summary>
    [Theory]
    [InlineData("Null")]
    [InlineData("~")]
    [InlineData("true")]
    [InlineData("007")]
    [InlineData(" - a: b # c")]
    public void A_name_stays_a_name_whatever_else_it_could_mean(string name) => Assert.Equal(name, Yaml.Read<Design>(Yaml.Write(new Design { guid = name }))!.guid);

    /// <summary>
    /// The field is a string, so even a plain Null or ~ is taken literally, and an empty value
    /// gives "" and not null.
    /// </summary>
    [Theory]
    [InlineData("Null", "Null")]
    [InlineData("~", "~")]
    [InlineData("", "")]
    public void Earlier_games_wrote_names_without_quotes(string written, string name) => Assert.Equal(name, Yaml.Read<Design>($"guid: {written}")!.guid);

    [Fact]
    public void Names_that_nobody_knows_are_passed_over_or_reported()
    {
        // "future" is no member at all, and "Label" is a property without a setter. Both are
        // skipped unless reading is strict.
        const string text = "guid: x\nfuture: {a: [1, 2]}\nLabel: y";
        Assert.Equal("x", Yaml.Read<Design>(text)!.guid);
        Assert.Throws<BadDataException>(() => Yaml.Read<Design>(text, isStrict: true));
        Assert.Null(Yaml.Read<Design>(""));
    }

    /// <summary>
    /// Besides wrong values, the cases include a number that is not finite, a tag naming a class,
    /// an alias without an anchor, an escape beyond Unicode and a directive in the middle of the
    /// text.
    /// </summary>
    [Theory]
    [InlineData("verion: many")]
    [InlineData("spawns: Nowhere")]
    [InlineData("rules: [{deltaPos: {x: .nan}}]")]
    [InlineData("guid: !System.IO.FileInfo x")]
    [InlineData("guid: [")]
    [InlineData("rules: *nobody")]
    [InlineData("\"\\UFFFFFFFF\": 1")]
    [InlineData("guid: x\n%YAML 1.2")]
    public void Text_that_does_not_fit_is_refused(string text) => Assert.Throws<BadDataException>(() => Yaml.Read<Design>(text));

    [Fact]
    public void Endless_nesting_is_refused()
    {
        // Even a value that would only be skipped must not nest without end. A stack overflow
        // cannot be caught in .NET and would end the whole test run.
        Assert.Throws<BadDataException>(() => Yaml.Read<Design>("unknown: " + new string('[', 100_000)));
        Assert.Throws<BadDataException>(() => Yaml.Read<Design>(string.Concat(Enumerable.Repeat("{parts: [", 100_000))));
    }

    /// <summary>YAML bombs: many small items, and a long one that is referred to again and again, also within others.</summary>
    [Theory]
    [InlineData("rules: [", "{},", 3_000_000)]
    [InlineData("parts: [{rules: &r [{ruleGuid: LONG}]},", "{rules: *r},", 3000)]
    [InlineData("parts: [{rules: [&r {ruleGuid: &g LONG}]},", "{guid: *g, rules: [*r, *r]},", 1000)]
    public void Short_text_that_stands_for_gigabytes_is_refused(string start, string part, int times)
    {
        // LONG becomes 65,536 characters. In the second case 3,000 references to it stand for
        // nearly 200 million characters, though each takes only a few in the text.
        string text = start.Replace("LONG", new string('x', 1 << 16)) + string.Concat(Enumerable.Repeat(part, times)) + "]";
        Assert.Contains("too long", Assert.Throws<BadDataException>(() => Yaml.Read<Design>(text)).Message);
    }

    [Fact]
    public void Large_designs_with_gaps_pass()
    {
        // Each rule is followed by an empty item. The count of 20,000 shows that these gaps are
        // dropped and do not become null entries.
        string text = "rules:\n" + string.Concat(Enumerable.Range(0, 20_000).Select(static i => $"- ruleGuid: {i}\n  deltaPos: {{x: 1, y: 2, z: 3}}\n- \n"));
        Assert.Equal(20_000, Yaml.Read<Design>(text)!.rules.Count);
    }

    public enum Spawn { OnGround, InAirport }

    public sealed class Design
    {
        public string guid = "";
        /// <summary>
        /// The alias is the spelling used in the files. Changing it would make existing designs
        /// lose their version.
        /// </summary>
        [YamlMember(Alias = "verion")] public int versionCode;
        public Spawn spawns;
        public List<Rule> rules = [];
        [NotStored] public List<Design>? parts;

        public string Label => guid + versionCode;
    }

    public sealed class Rule
    {
        public string ruleGuid = "";
        public Place deltaPos = new();
        public bool isMain;
    }

    /// <summary>
    /// Has to be a class: a struct would be copied into each rule, and the shared anchor could not
    /// be written back.
    /// </summary>
    public sealed class Place
    {
        public float x, y, z;

        internal Vector3 Value => new(x, y, z);
    }
}
