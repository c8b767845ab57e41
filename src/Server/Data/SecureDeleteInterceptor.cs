using System.Data.Common;
using Microsoft.EntityFrameworkCore.Diagnostics;

namespace Vantrel.Server;

/// <summary>Makes SQLite overwrite what it deletes. By default, e-mails and chats of deleted accounts stay readable in the file.</summary>
public sealed class SecureDeleteInterceptor : DbConnectionInterceptor
{
    public override void ConnectionOpened(DbConnection connection, ConnectionEndEventData eventData)
    {
        // The setting belongs to the connection, not to the file.
        using DbCommand command = connection.CreateCommand();
        command.CommandText = "PRAGMA secure_delete = 1";
        command.ExecuteNonQuery();
    }

    public override Task ConnectionOpenedAsync(DbConnection connection, ConnectionEndEventData eventData, CancellationToken cancellationToken = default)
    {
        // SQLite has no asynchronous calls.
        ConnectionOpened(connection, eventData);
        return Task.CompletedTask;
    }
}
