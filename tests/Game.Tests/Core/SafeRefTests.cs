/*
 * Checks SafeRef, which keeps an object as a class name, JSON and a list of assets, and builds it
 * again on request. The nested classes play the parts: Oil fits the base type Additive, Stranger
 * does not, and Holder carries a reference through RecordJson. Names are resolved through
 * TypeNames, so the static constructor registers both classes before a test runs.
 */
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Core;

public sealed class SafeRefTests
{
    static SafeRefTests()
    {
        // Stranger is registered too, so that its refusal below comes from its not being an
        // Additive and not from an unknown name.
        TypeNames.Add(typeof(Oil), "Tests.Oil");
        TypeNames.Add(typeof(Stranger), "Tests.Stranger");
    }

    [Fact]
    public void An_object_is_stored_and_made_again_with_its_assets()
    {
        var mesh = new Mesh([], []);
        // Two assets share a name but not a type, so the lookup of a Mesh called "drop" must pass
        // over the first one.
        var reference = new SafeRef<Additive> { safeRefAssetProvider = { assets = [Named("drop", new UserSightData()), Named("drop", mesh)] } };
        reference.SetValue(new Oil { litres = 7 });
        // SetValue has filled in the class name, while the JSON is written by hand and leaves out
        // kind, which must then keep its initial value "thin".
        SafeRef<Additive> stored = RecordJson.Read<Holder>(RecordJson.Write(new Holder { what = { className = reference.className, json = """{"litres": 7}""" } })).what;

        // TryGetInstance builds a new object at each call, in contrast to TryGetStatic below,
        // which hands out the same one.
        Assert.True(stored.TryGetInstance(out Additive? first) && stored.TryGetInstance(out Additive? second) && first != second);
        Assert.Equal((7, "thin"), (((Oil)first!).litres, ((Oil)first).kind));
        Assert.True(stored.TryGetStatic(out Additive? one) && stored.TryGetStatic(out Additive? same) && one == same);
        Assert.True(reference.TryGetInstance(out Additive? made) && ((Oil)made).safeRefAssetProvider.TryGetAsset("drop", out Mesh? found) && found == mesh);

        static SafeRefAsset Named(string name, EngineObject asset) => new() { loadName = name, instance = asset };
    }

    /// <summary>
    /// Empty JSON means that nothing is stored, which is no error. An unregistered name, even that
    /// of a real framework class, and a value of the wrong type give one error each.
    /// </summary>
    [Theory]
    [InlineData("Tests.Oil", "", null)]
    [InlineData("Tests.Stranger", "{}", "Cannot resolve type: Tests.Stranger")]
    [InlineData("System.IO.FileInfo", "{}", "Cannot resolve type: System.IO.FileInfo")]
    [InlineData("Tests.Oil", """{"litres": "many"}""", "Failed to deserialize json to Tests.Oil")]
    public void What_does_not_fit_is_nothing(string className, string json, string? error)
    {
        using HeadlessGame game = HeadlessGame.Start(1, () => { });
        Assert.False(new SafeRef<Additive> { className = className, json = json }.TryGetInstance(out _));
        Assert.Equal(error is null ? 0 : 1, game.Errors.Count);
        // With an empty error list nothing is compared, so the null of the first row is not used.
        Assert.All(game.Errors, line => Assert.StartsWith(error!, line));
    }

    public abstract class Additive;

    public sealed class Oil : Additive, ISafeAssetHandler
    {
        /// <summary>
        /// The initial value differs from the stored 7, which proves that the JSON was read.
        /// </summary>
        public int litres = 1;
        public string kind = "thin";
        public SafeRefAssetProvider safeRefAssetProvider { get; set; } = new();
    }

    public sealed class Stranger;

    public sealed class Holder
    {
        public SafeRef<Additive> what = new();
    }
}
