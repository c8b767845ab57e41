using Microsoft.EntityFrameworkCore.Migrations;

#nullable disable

namespace Vantrel.Server.Data.Migrations.Sqlite
{
    /// <inheritdoc />
    public partial class AchievementGoals : Migration
    {
        /// <inheritdoc />
        protected override void Up(MigrationBuilder migrationBuilder)
        {
            migrationBuilder.AddColumn<int>(
                name: "TotalSteps",
                table: "Achievements",
                type: "INTEGER",
                nullable: false,
                defaultValue: 0);
        }

        /// <inheritdoc />
        protected override void Down(MigrationBuilder migrationBuilder)
        {
            migrationBuilder.DropColumn(
                name: "TotalSteps",
                table: "Achievements");
        }
    }
}
