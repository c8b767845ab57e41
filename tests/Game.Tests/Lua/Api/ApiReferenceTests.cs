/*
 * Checks the script reference for modders against the code: the committed page must equal what the
 * reader and the page writer produce now, and the front types and their methods must have
 * descriptions.
 */
using Vantrel.ContentBuilder;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class ApiReferenceTests
{
    private const string WayOut = "dotnet run --project tools/ContentBuilder -c Release -- lua-api";

    [Fact]
    public void The_reference_for_modders_is_up_to_date()
    {
        string committed = File.ReadAllText(Path.Combine(GamePaths.GameData, "..", "..", "docs", "lua-api.md"));
        // Compares the whole text, so a different line ending or space fails as well.
        Assert.True(committed == LuaApiPage.Write(LuaApiReader.Read()), $"docs/lua-api.md does not tell what scripts can call now. Write it anew: {WayOut}");
    }

    [Fact]
    public void Every_member_of_a_front_says_what_it_does()
    {
        // Types are matched with the reference by their simple name, without namespace.
        HashSet<string> fronts = [.. typeof(GameAPI).Assembly.GetTypes().Where(LuaApiReader.IsFront).Select(static type => type.Name)];
        string[] silent =
        [
            .. from type in LuaApiReader.Read().classes
               where fronts.Contains(type.name)
               from text in type.methods.Select(method => (Name: $"{type.name}.{method.name}", method.description)).Prepend((Name: type.name, type.description))
               where text.description.Length == 0
               select text.Name
        ];
        // If no front were found, the list of silent members would be empty and the test would
        // pass without checking anything.
        Assert.True(fronts.Count > 15, "where are the fronts?");
        Assert.True(silent.Length == 0, string.Join("\n", silent));
    }
}
