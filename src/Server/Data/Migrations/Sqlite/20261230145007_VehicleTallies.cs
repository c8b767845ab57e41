using Microsoft.EntityFrameworkCore.Migrations;

#nullable disable

namespace Vantrel.Server.Data.Migrations.Sqlite
{
    /// <inheritdoc />
    public partial class VehicleTallies : Migration
    {
        /// <inheritdoc />
        protected override void Up(MigrationBuilder migrationBuilder)
        {
            migrationBuilder.CreateTable(
                name: "VehicleTallies",
                columns: table => new
                {
                    UserId = table.Column<string>(type: "TEXT", nullable: false),
                    VehicleGuid = table.Column<string>(type: "TEXT", nullable: false),
                    VehicleName = table.Column<string>(type: "TEXT", nullable: false),
                    Battles = table.Column<int>(type: "INTEGER", nullable: false),
                    Kills = table.Column<int>(type: "INTEGER", nullable: false),
                    Damage = table.Column<long>(type: "INTEGER", nullable: false),
                    BlockedDamage = table.Column<long>(type: "INTEGER", nullable: false),
                    HitCount = table.Column<int>(type: "INTEGER", nullable: false),
                    DurationMs = table.Column<long>(type: "INTEGER", nullable: false)
                },
                constraints: table =>
                {
                    table.PrimaryKey("PK_VehicleTallies", x => new { x.UserId, x.VehicleGuid });
                    table.ForeignKey(
                        name: "FK_VehicleTallies_Accounts_UserId",
                        column: x => x.UserId,
                        principalTable: "Accounts",
                        principalColumn: "Id",
                        onDelete: ReferentialAction.Cascade);
                });

            migrationBuilder.Sql(BattleSums.Sql);

            // Do not use DropColumn: with SQLite it rewrites the whole table, outside the transaction.
            migrationBuilder.Sql("""ALTER TABLE "Battles" DROP COLUMN "VehicleName";""");

            migrationBuilder.CreateIndex(
                name: "IX_Battles_UserId_Day",
                table: "Battles",
                columns: new[] { "UserId", "Day" });
        }

        /// <inheritdoc />
        protected override void Down(MigrationBuilder migrationBuilder)
        {
            migrationBuilder.DropTable(
                name: "VehicleTallies");

            migrationBuilder.DropIndex(
                name: "IX_Battles_UserId_Day",
                table: "Battles");

            migrationBuilder.AddColumn<string>(
                name: "VehicleName",
                table: "Battles",
                type: "TEXT",
                nullable: false,
                defaultValue: "");
        }
    }
}
