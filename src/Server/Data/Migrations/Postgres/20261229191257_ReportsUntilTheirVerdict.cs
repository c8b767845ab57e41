using Microsoft.EntityFrameworkCore.Migrations;

#nullable disable

namespace Vantrel.Server.Data.Migrations.Postgres
{
    /// <inheritdoc />
    public partial class ReportsUntilTheirVerdict : Migration
    {
        /// <inheritdoc />
        protected override void Up(MigrationBuilder migrationBuilder)
        {
            // The database also deletes the reasons, votes and pieces of these cases.
            migrationBuilder.Sql("""DELETE FROM "ReportCase" WHERE "IsClosed" = TRUE;""");

            migrationBuilder.DropIndex(
                name: "IX_ReportCase_IsClosed",
                table: "ReportCase");

            migrationBuilder.DropColumn(
                name: "IsClosed",
                table: "ReportCase");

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
                type: "boolean",
                nullable: false,
                defaultValue: false);

            migrationBuilder.CreateIndex(
                name: "IX_ReportCase_IsClosed",
                table: "ReportCase",
                column: "IsClosed");
        }
    }
}
