/*
 * Fails with the path in its message when the folder GamePaths.GameData does not exist.
 */
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Content;

public sealed class ContentTests
{
    [Fact]
    public void The_build_left_the_games_data_where_the_game_looks() =>
        Assert.True(Directory.Exists(GamePaths.GameData), $"No game data in {GamePaths.GameData}");
}
