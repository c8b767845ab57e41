/*
 * Checks that TypeNames turns a stored name into an object only if the name is registered and its
 * class is of the wanted kind. The static constructor registers the classes below before the first
 * test runs.
 */
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class TypeNamesTests
{
    static TypeNamesTests() => TypeNames.AddAll(typeof(TypeNamesTests).Assembly);

    /// <summary>
    /// What follows the class name after a comma does not matter, and a name that does not fit
    /// gives null, not an exception.
    /// </summary>
    [Theory]
    [InlineData("Old.Shells.Heat", typeof(Heat))]
    [InlineData("Old.Shells.Heat, Core", typeof(Heat))]
    [InlineData("Old.Shells.Heat, Core, Version=1.0.0.0", typeof(Heat))]
    [InlineData("Older.Heat", typeof(Heat))]
    [InlineData("Old.Crew.Gunner", null)] // known, but no shell
    [InlineData("Heat", null)]
    [InlineData("System.IO.FileInfo", null)]
    [InlineData("Vantrel.Tests.TypeNamesTests", null)]
    [InlineData("", null)]
    public void Only_listed_classes_of_the_wanted_kind_are_made(string name, Type? expected) =>
        Assert.Equal(expected, TypeNames.Create<Shell>(name)?.GetType());

    [Fact]
    public void The_first_name_is_written_and_no_name_serves_two_classes()
    {
        Assert.Equal("Old.Shells.Heat, Core", TypeNames.NameWithModule(typeof(Heat)));
        Assert.Throws<ArgumentException>(() => TypeNames.Add(typeof(Gunner), "Old.Shells.Heat"));
        Assert.Throws<ArgumentException>(() => TypeNames.NameOf(typeof(string)));
    }

    private abstract class Shell;

    /// <summary>
    /// The order counts: the first name is the one written, while the second is still understood on
    /// reading.
    /// </summary>
    [StoredName("Old.Shells.Heat"), StoredName("Older.Heat")]
    private sealed class Heat : Shell;

    [StoredName("Old.Crew.Gunner")]
    private sealed class Gunner;
}
