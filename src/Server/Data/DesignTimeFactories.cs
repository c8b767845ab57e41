using Microsoft.EntityFrameworkCore.Design;

namespace Vantrel.Server;

// Only the tool that writes migrations makes these; it never opens the database.

public sealed class SqliteServerDbFactory : IDesignTimeDbContextFactory<SqliteServerDb>
{
    public SqliteServerDb CreateDbContext(string[] args) => new(new DbContextOptionsBuilder<SqliteServerDb>().UseSqlite("Data Source=none").Options);
}

public sealed class PostgresServerDbFactory : IDesignTimeDbContextFactory<PostgresServerDb>
{
    public PostgresServerDb CreateDbContext(string[] args) => new(new DbContextOptionsBuilder<PostgresServerDb>().UseNpgsql("Host=none").Options);
}
