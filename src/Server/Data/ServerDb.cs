using Microsoft.AspNetCore.Identity.EntityFrameworkCore;
using Microsoft.Data.Sqlite;
using Microsoft.EntityFrameworkCore.Diagnostics;
using Npgsql;

namespace Vantrel.Server;

/// <summary>
/// The server's database. Each area maps its tables by an <see cref="IEntityTypeConfiguration{T}"/> beside their records, and reads them with
/// <see cref="DbContext.Set{T}()"/>. Times are stored as integers, since SQLite queries cannot compare a DateTimeOffset.
/// </summary>
public abstract class ServerDb(DbContextOptions options) : IdentityUserContext<Account>(options)
{
    protected override void OnModelCreating(ModelBuilder builder)
    {
        base.OnModelCreating(builder);
        builder.ApplyConfigurationsFromAssembly(typeof(ServerDb).Assembly);
    }

    /// <summary>Saves the changes. False if another row has the same unique value, or the row or its parent is gone.</summary>
    public async Task<bool> TrySaveAsync()
    {
        try
        {
            await SaveChangesAsync();
            return true;
        }
        catch (DbUpdateException e) when (e is DbUpdateConcurrencyException || IsDuplicate(e) || IsOrphan(e))
        {
            ChangeTracker.Clear();
            return false;
        }
    }

    public static bool IsDuplicate(DbUpdateException e) => e.InnerException switch
    {
        SqliteException sqlite => sqlite.SqliteExtendedErrorCode is 1555 or 2067,
        PostgresException postgres => postgres.SqlState == PostgresErrorCodes.UniqueViolation,
        _ => false
    };

    private static bool IsOrphan(DbUpdateException e) =>
        e.InnerException is SqliteException { SqliteExtendedErrorCode: 787 } or PostgresException { SqlState: PostgresErrorCodes.ForeignKeyViolation };

    /// <summary>Whether there is no database yet, or an empty one.</summary>
    public static async Task<bool> IsNewAsync(IServiceProvider services)
    {
        await using AsyncServiceScope scope = services.CreateAsyncScope();
        return !(await scope.ServiceProvider.GetRequiredService<ServerDb>().Database.GetAppliedMigrationsAsync()).Any();
    }

    /// <summary>Creates the database, or migrates that of an older server.</summary>
    public static async Task MigrateAsync(IServiceProvider services)
    {
        await using AsyncServiceScope scope = services.CreateAsyncScope();
        ServerDb db = scope.ServiceProvider.GetRequiredService<ServerDb>();

        // No timeout: a migration that exceeds it would be rolled back, and begin anew at each start. With SQLite, the timeout only limits the
        // wait for locks.
        if (!db.Database.IsSqlite())
            db.Database.SetCommandTimeout(0);

        // A server that was ended while it migrated leaves this table behind, and the next one would wait for it for ever. A backup by VACUUM
        // INTO lacks the WAL mode, in which readers do not block writers. Both can be changed here, since no other program uses the file.
        else if (await db.Database.CanConnectAsync())
            await db.Database.ExecuteSqlRawAsync("PRAGMA journal_mode = 'wal'; DROP TABLE IF EXISTS \"__EFMigrationsLock\"");
        if ((await db.Database.GetAppliedMigrationsAsync()).Except(db.Database.GetMigrations()).Any())
            throw new InvalidOperationException("A newer version has converted this data: start that one, or put back your copy.");
        await db.Database.MigrateAsync();
        await NameKeys.RenewAsync(db);
    }
}

// Each kind of database has migrations of its own; EF Core finds them by the context's class.
public sealed class SqliteServerDb(DbContextOptions<SqliteServerDb> options) : ServerDb(options);

public sealed class PostgresServerDb(DbContextOptions<PostgresServerDb> options) : ServerDb(options);

public static class ServerDbServices
{
    public static void AddServerDb(this IServiceCollection services, ServerSettings settings)
    {
        // Failed commands are logged for debugging only: a refused duplicate is an answer and not an error, and other errors reach the log through the
        // caller. A migration that works outside a transaction throws: if interrupted, it would leave a database that no server can use.
        static void SetWarnings(WarningsConfigurationBuilder warnings) => warnings
            .Log((RelationalEventId.CommandError, LogLevel.Debug), (CoreEventId.SaveChangesFailed, LogLevel.Debug))
            .Throw(RelationalEventId.NonTransactionalMigrationOperationWarning);

        // Only the web side has quotas for subnets; the lobby counts for itself.
        static void Count(IServiceProvider all, DbContextOptionsBuilder options)
        {
            if (all.GetService<SubnetQuotas>() is { } quotas)
                options.AddInterceptors(quotas);
        }

        if (settings.ConnectionString.Length > 0)
            services.AddDbContext<ServerDb, PostgresServerDb>((all, options) => Count(all, options.UseNpgsql(settings.ConnectionString).ConfigureWarnings(SetWarnings)));
        else
            services.AddDbContext<ServerDb, SqliteServerDb>((all, options) =>
                Count(all, options.UseSqlite($"Data Source={Path.Combine(settings.Data, "server.db")}").AddInterceptors(new SecureDeleteInterceptor()).ConfigureWarnings(SetWarnings)));
    }
}
