using Microsoft.EntityFrameworkCore.Migrations;

#nullable disable

namespace Vantrel.Server.Data.Migrations.Postgres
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
                    UserId = table.Column<string>(type: "text", nullable: false),
                    VehicleGuid = table.Column<string>(type: "text", nullable: false),
                    VehicleName = table.Column<string>(type: "text", nullable: false),
                    Battles = table.Column<int>(type: "integer", nullable: false),
                    Kills = table.Column<int>(type: "integer", nullable: false),
                    Damage = table.Column<long>(type: "bigint", nullable: false),
                    BlockedDamage = table.Column<long>(type: "bigint", nullable: false),
                    HitCount = table.Column<int>(type: "integer", nullable: false),
                    DurationMs = table.Column<long>(type: "bigint", nullable: false)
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

            migrationBuilder.DropColumn(
                name: "VehicleName",
                table: "Battles");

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
                type: "text",
                nullable: false,
                defaultValue: "");
        }
    }
}
