using Microsoft.EntityFrameworkCore.Design;

namespace Vantrel.Server;

// For the tool that writes migrations, which never opens the database.

public sealed class SqliteServerDbFactory : IDesignTimeDbContextFactory<SqliteServerDb>
{
    public SqliteServerDb CreateDbContext(string[] args) => new(new DbContextOptionsBuilder<SqliteServerDb>().UseSqlite("Data Source=none").Options);
}

public sealed class PostgresServerDbFactory : IDesignTimeDbContextFactory<PostgresServerDb>
{
    public PostgresServerDb CreateDbContext(string[] args) => new(new DbContextOptionsBuilder<PostgresServerDb>().UseNpgsql("Host=none").Options);
}
