using Microsoft.EntityFrameworkCore.Migrations;

#nullable disable

namespace Vantrel.Server.Data.Migrations.Sqlite
{
    /// <inheritdoc />
    public partial class ReportsUntilTheirVerdict : Migration
    {
        /// <inheritdoc />
        protected override void Up(MigrationBuilder migrationBuilder)
        {
            // The database also deletes the reasons, votes and pieces of these cases.
            migrationBuilder.Sql("""DELETE FROM "ReportCase" WHERE "IsClosed" = 1;""");

            migrationBuilder.DropIndex(
                name: "IX_ReportCase_IsClosed",
                table: "ReportCase");

            // Do not use DropColumn: with SQLite it rewrites the whole table, outside the transaction.
            migrationBuilder.Sql("""ALTER TABLE "ReportCase" DROP COLUMN "IsClosed";""");

            migrationBuilder.CreateIndex(
                name: "IX_ReportCase_UserKey",
                table: "ReportCase",
                column: "UserKey");
        }

        /// <inheritdoc />
        protected override void Down(MigrationBuilder migrationBuilder)
        {
            migrationBuilder.DropIndex(
                name: "IX_ReportCase_UserKey",
                table: "ReportCase");

            migrationBuilder.AddColumn<bool>(
                name: "IsClosed",
                table: "ReportCase",
                type: "INTEGER",
                nullable: false,
                defaultValue: false);

            migrationBuilder.CreateIndex(
                name: "IX_ReportCase_IsClosed",
                table: "ReportCase",
                column: "IsClosed");
        }
    }
}
