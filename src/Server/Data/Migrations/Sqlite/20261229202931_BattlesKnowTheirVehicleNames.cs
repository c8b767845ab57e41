using Microsoft.EntityFrameworkCore.Migrations;

#nullable disable

namespace Vantrel.Server.Data.Migrations.Sqlite
{
    /// <inheritdoc />
    public partial class BattlesKnowTheirVehicleNames : Migration
    {
        /// <inheritdoc />
        protected override void Up(MigrationBuilder migrationBuilder)
        {
            migrationBuilder.AddColumn<string>(
                name: "VehicleName",
                table: "Battles",
                type: "TEXT",
                nullable: false,
                defaultValue: "");
        }

        /// <inheritdoc />
        protected override void Down(MigrationBuilder migrationBuilder)
        {
            migrationBuilder.DropColumn(
                name: "VehicleName",
                table: "Battles");
        }
    }
}
