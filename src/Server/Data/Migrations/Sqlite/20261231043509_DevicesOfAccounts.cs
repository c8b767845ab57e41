using Microsoft.EntityFrameworkCore.Migrations;

#nullable disable

namespace Vantrel.Server.Data.Migrations.Sqlite
{
    /// <inheritdoc />
    public partial class DevicesOfAccounts : Migration
    {
        /// <inheritdoc />
        protected override void Up(MigrationBuilder migrationBuilder)
        {
            migrationBuilder.AddColumn<string>(
                name: "Device",
                table: "Accounts",
                type: "TEXT",
                nullable: false,
                defaultValue: "");

            migrationBuilder.CreateIndex(
                name: "IX_Accounts_Device",
                table: "Accounts",
                column: "Device");
        }

        /// <inheritdoc />
        protected override void Down(MigrationBuilder migrationBuilder)
        {
            migrationBuilder.DropIndex(
                name: "IX_Accounts_Device",
                table: "Accounts");

            migrationBuilder.Sql("""ALTER TABLE "Accounts" DROP COLUMN "Device";""");
        }
    }
}
