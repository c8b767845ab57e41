using Microsoft.EntityFrameworkCore.Migrations;

#nullable disable

namespace Vantrel.Server.Data.Migrations.Postgres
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
                type: "text",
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
