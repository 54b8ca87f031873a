-- Runs before the content is brought up to date and before any other script can be loaded.
print_info("The launcher script runs")
