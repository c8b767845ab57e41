using Microsoft.EntityFrameworkCore;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

public sealed class MigrationTests
{
    /// <summary>Otherwise a server that has run before would miss a column. <c>tools/migrations NAME</c> writes the step down.</summary>
    [Fact]
    public void Every_change_of_the_tables_has_its_migration()
    {
        using SqliteServerDb sqlite = new SqliteDesign().CreateDbContext([]);
        using PostgresServerDb postgres = new PostgresDesign().CreateDbContext([]);
        Assert.False(sqlite.Database.HasPendingModelChanges());
        Assert.False(postgres.Database.HasPendingModelChanges());
    }
}
